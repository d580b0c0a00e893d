// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","cities",{"TTO_PORT_OF_SPAIN":[null,"Port-d’Espagne"]}]);
