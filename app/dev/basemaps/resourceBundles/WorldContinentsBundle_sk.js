// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrika"],"AS":["AS","Ázia"],"AU":["AU","Austrália"],"EU":["EU","Európa"],"NA":["NA","Severná Amerika"],"SA":["SA","Južná Amerika"]}]);
