// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrique"],"AS":["AS","Asie"],"AU":["AU","Australie"],"NA":["NA","Amérique du Nord"],"SA":["SA","Amérique du Sud"]}]);
