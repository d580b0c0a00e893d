// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrika"],"AS":["AS","Asien"],"AU":["AU","Australien"],"EU":["EU","Europa"],"NA":["NA","Nordamerika"],"SA":["SA","Südamerika"]}]);
