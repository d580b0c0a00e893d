import { cp } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { Plugin } from 'vite';

/** Where the thematic map looks for its base maps, seen from the pages of the workbench. */
const wanted = 'dev/kxs/resources/internal-deps/plx/thematicMap/basemaps';
const kept = 'dev/basemaps';

/** Gives the workbench the data of the base maps. No phone loads them, and the release has none. */
export function baseMaps(): Plugin {
  return {
    name: 'base-maps',
    configureServer({ middlewares }) {
      middlewares.use((request, _response, next) => {
        if (request.url?.startsWith(`/${wanted}/`)) request.url = request.url.replace(wanted, kept);
        next();
      });
    },
    async writeBundle({ dir }) {
      const { mode, root } = this.environment.config;
      if (dir && mode === 'workbench') await cp(resolve(root, kept), join(dir, wanted), { recursive: true });
    },
  };
}
