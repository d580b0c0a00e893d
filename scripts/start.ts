import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { createServer as createNewsServer } from 'node:http';
import { resolve } from 'node:path';
import { createServer } from 'vite';
import {
  type AppContent,
  type CrmServer,
  createSeed,
  type ServerOptions,
  type SiteHandler,
  sampleHost,
  startServer,
} from '../crm-server/index.ts';
import { buildSite } from './build.ts';
import { ownFolder } from './cache.ts';
import { root } from './install.mjs';

const isTaken = (error: unknown) => error instanceof Error && 'code' in error && error.code === 'EADDRINUSE';

async function listen(options: ServerOptions, firstPort: number): Promise<CrmServer> {
  for (let port = firstPort; ; port++) {
    try {
      return await startServer({ ...options, port });
    } catch (error) {
      if (!isTaken(error) || port >= 65535) throw error;
    }
  }
}

interface Site {
  readonly site: string | SiteHandler;
  /** Calls `publish` with the new content whenever the sources of the application definition change. */
  readonly onNewContent?: (publish: (content: AppContent) => void) => void;
  readonly close: () => Promise<void>;
}

const seedOptions = { primingEnabled: true, conflictPolicy: 'conflictResolution' };

/**
 * Adds a digest of the definition to its version, since browsers replace a stored definition only if the version
 * differs.
 */
function withDigest({ definition, ...others }: AppContent): AppContent {
  const digest = createHash('sha256').update(JSON.stringify(definition)).digest('hex').slice(0, 8);
  const applicationVersion = `${definition?.applicationVersion}-${digest}`;
  return { ...others, definition: { ...definition, applicationVersion } };
}

/** Serves the app's sources, and reloads pages on changes. */
async function serveSources(): Promise<Site> {
  // Vite's default port for change notifications may be in use by another run. Pages would then never reload.
  const changeServer = createNewsServer().listen(0);
  await once(changeServer, 'listening');
  const address = changeServer.address();
  const port = typeof address === 'object' && address && { clientPort: address.port };
  const vite = await createServer({
    configFile: resolve(root, 'vite.config.ts'),
    appType: 'mpa',
    server: { middlewareMode: true, hmr: { server: changeServer, ...port } },
  });
  return {
    site: vite.middlewares,
    onNewContent(publish) {
      const sources = resolve(root, 'definition');
      vite.watcher.add(sources).on('change', (path) => {
        if (!path.startsWith(sources)) return;
        // Clears the cached modules, since Vite does so only after this listener.
        vite.environments.ssr.moduleGraph.invalidateAll();
        vite.ssrLoadModule(resolve(root, 'crm-server/sampleSeed.ts')).then(
          ({ sampleContent }) => {
            publish(sampleContent(seedOptions));
            // Pages reload immediately after a change, possibly before the new definition was published.
            vite.ws.send({ type: 'full-reload' });
          },
          // The sources may be in the middle of an edit.
          (error) => process.stderr.write(`Failed to load the changed definition: ${error}\n`),
        );
      });
    },
    async close() {
      await vite.close();
      changeServer.close();
    },
  };
}

async function serveBuild(): Promise<Site> {
  const site = ownFolder('site');
  await buildSite(site);
  return { site, close: () => rm(site, { recursive: true, force: true }) };
}

/** Resolves when the process is asked to end. */
function untilEnded(): Promise<void> {
  return new Promise((resolve) => {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => resolve());
    // npm sends signals only to the shell in between, which ends without notifying this process.
    const parent = process.ppid;
    if (process.env.npm_lifecycle_event) setInterval(() => process.ppid !== parent && resolve(), 250).unref();
  });
}

/** Serves the app and the CRM server on one port until the process is asked to end. */
export async function start({ isUnbuilt }: { readonly isUnbuilt: boolean }): Promise<void> {
  const ended = untilEnded();
  const files = await (isUnbuilt ? serveSources() : serveBuild());
  const log = (line: string) => process.stderr.write(`${line}\n`);
  const seed = createSeed(seedOptions);
  const server = await listen(
    { site: files.site, seed, gateway: { hosts: { [sampleHost]: 'here' } }, log },
    Number(process.env.PORT) || 8080,
  );
  server.publish(withDigest(seed.app ?? {}));
  files.onNewContent?.((content) => server.publish(withDigest(content)));
  const [user] = seed.users;
  process.stdout.write(`Corvane Sales on ${server.url}, sign in as ${user?.name} with ${user?.password}\n`);
  await ended;
  await Promise.all([server.close(), files.close()]);
  process.exit(0);
}
