import { cp } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { Plugin } from 'vite';

/** Path from which the thematic map loads its base maps on the workbench's pages. */
const requestedPath = 'dev/kxs/resources/internal-deps/plx/thematicMap/basemaps';
const storedPath = 'dev/basemaps';

/** Adds the data of the base maps to the workbench. The release doesn't contain it, so no phone loads it. */
export function baseMaps(): Plugin {
  return {
    name: 'base-maps',
    configureServer({ middlewares }) {
      middlewares.use((request, _response, next) => {
        if (request.url?.startsWith(`/${requestedPath}/`)) request.url = request.url.replace(requestedPath, storedPath);
        next();
      });
    },
    async writeBundle({ dir }) {
      const { mode, root } = this.environment.config;
      if (dir && mode === 'workbench')
        await cp(resolve(root, storedPath), join(dir, requestedPath), { recursive: true });
    },
  };
}
