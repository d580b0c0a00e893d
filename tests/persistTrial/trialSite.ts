/*
 * Bundles `page.ts` with Vite once, in memory, and returns a handler that answers with either the
 * resulting script or a small HTML page that loads it.
 */
import { resolve } from 'node:path';
import type { SiteHandler } from 'crm-server';
import { contentPolicy } from 'crm-server';
import { build } from 'vite';

/** Serves a page that contains the cache, with the same content policy as the app. */
export async function buildTrialSite(): Promise<SiteHandler> {
  const events = resolve(import.meta.dirname, '../../libs/persist/node_modules/events/events.js');
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: { events } },
    build: {
      write: false,
      target: 'es2023',
      rolldownOptions: {
        input: resolve(import.meta.dirname, 'page.ts'),
        output: { entryFileNames: 'page.js', codeSplitting: false },
      },
    },
  });
  // Vite's `build` can return one result, an array of them or a watcher, which has no `output`.
  // Flattening and the check turn each of these into one list.
  const outputs = [built].flat().flatMap((result) => ('output' in result ? result.output : []));
  const script = outputs.flatMap((output) => (output.type === 'chunk' ? [output.code] : [])).join('\n');
  const page =
    '<!doctype html><meta charset="utf-8"><link rel="icon" href="data:,"><script type="module" src="/page.js"></script>';
  return ({ url }, response, next) => {
    const [type, content] = url === '/page.js' ? ['text/javascript', script] : ['text/html', page];
    // The comparison is exact, so an address with a query, such as `/?a`, also goes to `next`.
    if (url !== '/' && url !== '/page.js') return next();
    response.writeHead(200, { 'content-type': `${type}; charset=utf-8`, 'content-security-policy': contentPolicy });
    response.end(content);
  };
}
