// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrika"],"AS":["AS","Ázsia"],"AU":["AU","Ausztrália"],"EU":["EU","Európa"],"NA":["NA","Észak-Amerika"],"SA":["SA","Dél-Amerika"]}]);
