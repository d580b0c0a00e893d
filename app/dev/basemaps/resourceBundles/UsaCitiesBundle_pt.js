// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","cities",{"CA_SAN_FRANCISCO":[null,"São Francisco"],"LA_NEW_ORLEANS":[null,"Nova Orleães"],"NY_NEW_YORK":[null,"Nova Iorque"],"PA_PHILADELPHIA":[null,"Filadélfia"]}]);
