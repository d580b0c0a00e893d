// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Αφρική"],"AS":["AS","Ασία"],"AU":["AU","Αυστραλία"],"EU":["EU","Ευρώπη"],"NA":["NA","Βόρεια Αμερική"],"SA":["SA","Νότια Αμερική"]}]);
