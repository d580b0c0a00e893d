// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrika"],"AS":["AZ","Azië"],"AU":["AU","Australië"],"EU":["EU","Europa"],"NA":["NA","Noord-Amerika"],"SA":["ZA","Zuid-Amerika"]}]);
