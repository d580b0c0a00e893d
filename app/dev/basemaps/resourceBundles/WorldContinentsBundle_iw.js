// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","אפריקה"],"AS":["AS","אסיה"],"AU":["AU","אוסטרליה"],"EU":["EU","אירופה"],"NA":["NA","צפון אמריקה"],"SA":["SA","דרום אמריקה"]}]);
