// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","states",{"NC":["NC","Carolina de Nord"],"ND":["ND","Dakota de Nord"],"SC":["SC","Carolina de Sud"],"SD":["SD","Dakota de Sud"],"WV":["WV","Virginia de Vest"]}]);
