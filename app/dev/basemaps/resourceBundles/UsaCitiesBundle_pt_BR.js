// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","cities",{"CA_SAN_FRANCISCO":[null,"São Francisco"],"LA_NEW_ORLEANS":[null,"Nova Orleans"],"MO_ST__LOUIS":[null,"Saint Louis"],"NY_NEW_YORK":[null,"Nova York"],"PA_PHILADELPHIA":[null,"Filadélfia"]}]);
