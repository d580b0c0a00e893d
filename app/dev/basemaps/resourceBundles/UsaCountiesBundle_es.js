// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","counties",{"CA_LOS_ANGELES":[null,"Los Ángeles"],"NY_NEW_YORK":[null,"Nueva York"],"PA_PHILADELPHIA":[null,"Filadelfia"]}]);
