// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrika"],"AS":["AS","Asie"],"AU":["AU","Austrálie"],"EU":["EU","Evropa"],"NA":["SA","Severní Amerika"],"SA":["JA","Jižní Amerika"]}]);
