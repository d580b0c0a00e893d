// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Francouzská Guyana"],"SUR":["SUR","Surinam"],"BRA":["BRA","Brazílie"],"TTO":["TTO","Trinidad a Tobago"],"FLK":["FLK","Falklandské ostrovy"],"BOL":["BOL","Bolívie"],"ECU":["ECU","Ekvádor"],"COL":["COL","Kolumbie"]}]);
