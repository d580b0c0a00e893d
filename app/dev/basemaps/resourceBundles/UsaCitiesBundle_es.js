// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","cities",{"CA_LOS_ANGELES":[null,"Los Ángeles"],"CA_SAN_JOSE":[null,"San José"],"LA_NEW_ORLEANS":[null,"Nueva Orleans"],"MO_ST__LOUIS":[null,"San Luis"],"NY_NEW_YORK":[null,"Nueva York"],"PA_PHILADELPHIA":[null,"Filadelfia"]}]);
