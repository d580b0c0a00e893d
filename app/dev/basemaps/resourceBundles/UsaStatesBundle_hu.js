// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","states",{"AK":["AK","Alaszka"],"CA":["CA","Kalifornia"],"DC":["DC","Columbia kerület"],"NC":["NC","Észak-Karolina"],"ND":["ND","Észak-Dakota"],"NM":["NM","Új-Mexikó"],"SC":["SC","Dél-Karolina"],"SD":["SD","Dél-Dakota"],"WV":["WV","Nyugat-Virginia"]}]);
