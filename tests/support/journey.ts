import { type CrmServer, type ServerOptions, sampleHost, startServer } from 'crm-server';
import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright';
import { inject } from 'vitest';

export interface Journey {
  readonly server: CrmServer;
  readonly context: BrowserContext;
  readonly page: Page;
}

let browser: Promise<Browser> | undefined;

/** A phone's window on a server of its own. Fails when the page broke the content policy or threw an error. */
export async function travel(
  walk: (journey: Journey) => Promise<void>,
  options: { readonly server?: ServerOptions; readonly phone?: BrowserContextOptions } = {},
): Promise<void> {
  browser ??= chromium.connect(inject('browser'));
  const server = await startServer({
    site: inject('site'),
    gateway: { hosts: { [sampleHost]: 'here' } },
    ...options.server,
  });
  const context = await (await browser).newContext({
    baseURL: server.url,
    viewport: { width: 390, height: 844 },
    // Keeping the whole app costs seconds. Journeys that start without network allow it.
    serviceWorkers: 'block',
    ...options.phone,
  });
  // Machines may be busy with more than tests.
  context.setDefaultTimeout(90_000);
  const faults: string[] = [];
  context.on('weberror', (error) => faults.push(String(error.error())));
  context.on('console', (message) => {
    if (/content security policy/i.test(message.text())) faults.push(message.text());
  });
  try {
    await walk({ server, context, page: await context.newPage() });
  } finally {
    await context.close();
    await server.close();
  }
  if (faults.length > 0) throw new Error(`The page reported faults:\n${faults.join('\n')}`);
}
