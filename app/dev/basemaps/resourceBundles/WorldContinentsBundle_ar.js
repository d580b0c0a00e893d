// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","أفريقيا"],"AS":["AS","آسيا"],"AU":["AU","أستراليا"],"EU":["EU","أوروبا"],"NA":["NA","أمريكا الشمالية"],"SA":["SA","أمريكا الجنوبية"]}]);
