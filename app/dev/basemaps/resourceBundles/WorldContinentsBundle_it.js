// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"EU":["EU","Europa"],"NA":["NA","Nord America"],"SA":["SA","America del Sud"]}]);
