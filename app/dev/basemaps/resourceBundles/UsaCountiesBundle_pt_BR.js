// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","counties",{"CA_SAN_FRANCISCO":[null,"São Francisco"],"NY_NEW_YORK":[null,"Nova York"],"PA_PHILADELPHIA":[null,"Filadélfia"]}]);
