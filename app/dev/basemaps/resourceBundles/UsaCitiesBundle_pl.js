// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","cities",{"DC_WASHINGTON":[null,"Waszyngton"],"LA_NEW_ORLEANS":[null,"Nowy Orlean"],"NY_NEW_YORK":[null,"Nowy Jork"],"PA_PHILADELPHIA":[null,"Filadelfia"]}]);
