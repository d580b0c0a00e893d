import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type CrmServer, type ServerOptions, sampleHost, startServer } from 'crm-server';
import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright';
import { expect, inject } from 'vitest';

export interface Journey {
  readonly server: CrmServer;
  readonly context: BrowserContext;
  readonly page: Page;
}

let browser: Promise<Browser> | undefined;

/**
 * Saves a screenshot, and describes the page, so that a failure can be understood without running the journey again.
 */
async function describePage(page: Page): Promise<string> {
  const { currentTestName = 'journey' } = expect.getState();
  const path = join(tmpdir(), `${currentTestName.replace(/[^\p{L}\d]+/gu, '-').slice(0, 80)}-${process.pid}.png`);
  await page.screenshot({ path });
  const text = await page.evaluate(() => {
    const headings = [...document.querySelectorAll<HTMLElement>('h1, h2, [role="heading"]')];
    const shown = headings.filter((heading) => heading.checkVisibility()).map(({ innerText }) => innerText.trim());
    return `Headings: ${shown.join(' | ')}\n${document.body.innerText.replace(/\s*\n\s*/g, ' | ').slice(0, 2000)}`;
  });
  return `The page at the end (screenshot: ${path})\n${text}`;
}

export async function describePages(context: BrowserContext): Promise<void> {
  for (const page of context.pages())
    console.error(await describePage(page).catch((reason) => `Failed to describe the page: ${reason}`));
}

/** Disconnects and connects the page again. The app wouldn't notice an interruption of a few milliseconds. */
export async function interruptConnection(page: Page): Promise<void> {
  await page.context().setOffline(true);
  await page.waitForFunction(() => !navigator.onLine);
  await page.context().setOffline(false);
}

/** Thrown by the test browser's own script if an element leaves the page while it's being clicked. */
const faultOfBrowserTools = 'root.elementsFromPoint is not a function';

/**
 * Runs a journey in a phone's window, with its own server. Fails if the page violates the content policy or throws an
 * error.
 */
export async function runJourney(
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
    // Caching the whole app takes seconds. Journeys that start offline enable it.
    serviceWorkers: 'block',
    ...options.phone,
  });
  // The machine may be busy with other things.
  context.setDefaultTimeout(Number(process.env.TEST_PATIENCE ?? 90) * 1000);
  const faults: string[] = [];
  context.on('weberror', (error) => {
    const fault = String(error.error());
    if (!fault.includes(faultOfBrowserTools)) faults.push(fault);
  });
  context.on('console', (message) => {
    if (/content security policy/i.test(message.text())) faults.push(message.text());
  });
  try {
    await walk({ server, context, page: await context.newPage() });
  } catch (error) {
    await describePages(context);
    throw error;
  } finally {
    await context.close();
    await server.close();
  }
  if (faults.length > 0) throw new Error(`The page reported errors:\n${faults.join('\n')}`);
}
