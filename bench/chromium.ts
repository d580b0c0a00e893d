import { join } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';
import type { Outcome } from './report.ts';

type Harness = typeof import('./harness.ts');

/** Runs measurements, in this process or in a page. */
export interface Bench {
  /** Loads a bench file by its path in the repository. Returns the names of its measurements. */
  load(file: string): Promise<readonly string[]>;
  run(name: string): Promise<Outcome>;
}

interface Options {
  readonly root: string;
  readonly executablePath: string;
  readonly contentPolicy: string;
}

/** The development server adds styles to the page as elements. The content policy only allows them with this nonce. */
const nonce = 'bench';
const emptyPage = `<!doctype html><meta charset="utf-8"><meta property="csp-nonce" nonce="${nonce}"><link rel="icon" href="data:,">`;

function createPageServer({ root, contentPolicy }: Options) {
  const headers = {
    'Content-Security-Policy': contentPolicy.replace("style-src 'self'", `style-src 'self' 'nonce-${nonce}'`),
  };
  return createServer({
    root,
    configFile: join(root, 'vite.config.ts'),
    cacheDir: join(root, '.cache/vite-bench'),
    appType: 'custom',
    logLevel: 'error',
    // Finds all libraries before the first page loads. Otherwise they could be prepared in the middle of a measurement.
    optimizeDeps: { entries: ['bench/**/*.browser.bench.ts'] },
    server: { host: '127.0.0.1', port: 0, hmr: false, watch: null, headers },
    plugins: [
      {
        name: 'bench-page',
        configureServer({ middlewares }) {
          middlewares.use((request, response, next) => {
            if (request.url !== '/') return next();
            for (const [name, value] of Object.entries(headers)) response.setHeader(name, value);
            response.setHeader('Content-Type', 'text/html');
            response.end(emptyPage);
          });
        },
      },
    ],
  });
}

/**
 * Opens a page in Chromium for `use`, and closes the browser and the server afterwards. Each file loads in a new page.
 */
export async function withChromium<T>(options: Options, use: (bench: Bench) => Promise<T>): Promise<T> {
  const server = await createPageServer(options);
  try {
    await server.listen();
    const address = server.resolvedUrls?.local[0];
    if (!address) throw new Error('The server for the measurements has no URL');
    // Uses a normal profile, like users do. In a private window, every file access is a message to another process.
    const browser = await chromium.launchPersistentContext('', {
      executablePath: options.executablePath,
      args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'],
      viewport: { width: 390, height: 844 },
    });
    try {
      const page = await browser.newPage();
      page.on('console', (message) => {
        if (message.type() !== 'debug') console.error(`  ${message.type()}: ${message.text()}`);
      });
      page.on('pageerror', (error) => console.error(`  ${error.stack ?? error.message}`));
      const harness = () => page.evaluateHandle<Harness>('import("/bench/harness.ts")');
      return await use({
        async load(file) {
          await page.goto(address);
          return (await harness()).evaluate(({ load }, url) => load(url), `/${file}`);
        },
        run: async (name) => (await harness()).evaluate(({ run }, wanted) => run(wanted), name),
      });
    } finally {
      await browser.close();
    }
  } finally {
    await server.close();
  }
}
