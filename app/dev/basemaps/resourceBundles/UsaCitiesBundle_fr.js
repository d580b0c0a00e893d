// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","cities",{"LA_NEW_ORLEANS":[null,"La Nouvelle-Orléans"],"MI_DETROIT":[null,"Détroit"],"MO_ST__LOUIS":[null,"Saint-Louis"],"PA_PHILADELPHIA":[null,"Philadelphie"]}]);
