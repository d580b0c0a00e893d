// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","counties",{"CA_LOS_ANGELES":[null,"로스앤젤레스"]}]);
