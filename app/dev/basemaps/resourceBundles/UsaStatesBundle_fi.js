// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","states",{"CA":["CA","Kalifornia"],"HI":["HI","Havaiji"],"NC":["NC","Pohjois-Carolina"],"ND":["ND","Pohjois-Dakota"],"SC":["SC","Etelä-Carolina"],"SD":["SD","Etelä-Dakota"],"WV":["WV","Länsi-Virginia"]}]);
