// node --import ./scripts/ts.mjs scripts/basemaps/main.ts: generates the base maps of the thematic map.
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { root } from '../install.mjs';
import { translateLayer } from './bundles.ts';
import { describeContinentalMaps, describeWorld } from './countries.ts';
import { describeUsa } from './usa.ts';

const folder = join(root, 'app/dev/basemaps');
const bundles = join(folder, 'resourceBundles');

const outlines = 'Outlines: Natural Earth, in the public domain.';
const usaOutlines = 'Outlines: United States Census Bureau, in the public domain.';
const cities = 'Cities: GeoNames (geonames.org), CC BY 4.0.';
const names = 'Names: mostly Unicode CLDR, Unicode License.';

/**
 * The layer is checked first, so the cities of the USA are credited to the source of cities, not
 * to that of the outlines.
 */
const sourceOf = (basemap: string, layer: string) =>
  layer === 'cities' ? cities : basemap === 'usa' ? usaOutlines : outlines;
const capitalize = (id: string) => id.charAt(0).toUpperCase() + id.slice(1);

const write = (path: string, source: string, script: string) =>
  writeFile(path, `// Written by scripts/basemaps. ${source}\n${script}\n`);

// Starting from an empty folder removes files of layers and languages that are no longer
// generated. With `force`, a missing folder is no error.
await rm(folder, { recursive: true, force: true });
await mkdir(bundles, { recursive: true });
for (const record of [...describeContinentalMaps(), ...describeWorld(), ...describeUsa()]) {
  const [basemap, layer] = record;
  // Whichever map script runs first creates the manager. The scripts of the bundles don't, so they
  // have to run after one of these.
  await write(
    join(folder, `kxthematicmap-${basemap}-${layer}.js`),
    sourceOf(basemap, layer),
    `(globalThis.PlxBaseMapManager ??= { _UNPROCESSED_MAPS: [[], [], []] })._UNPROCESSED_MAPS[0].push(${JSON.stringify(record)});`,
  );
  for (const { language, record: bundle } of translateLayer(record)) {
    // For example, northAmerica, cities and fr_CA result in NorthAmericaCitiesBundle_fr_CA.js.
    await write(
      join(bundles, `${capitalize(basemap)}${capitalize(layer)}Bundle_${language}.js`),
      names,
      `globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(${JSON.stringify(bundle)});`,
    );
  }
}
