// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrika"],"EU":["EU","Europa"],"NA":["NA","Nord-Amerika"],"SA":["SA","Sør-Amerika"]}]);
