import { join, resolve } from 'node:path';
import { type CrmServer, type Seed, sampleHost, sampleSeed, startServer } from 'crm-server';
import { type BrowserContext, chromium, type Page } from 'playwright';
import { build } from 'vite';

const root = resolve(import.meta.dirname, '..');
const site = join(root, '.cache/bench-site');

/** How much slower a cheap phone is than this machine. */
const slowness = 4;
const executablePath = process.env.CHROMIUM_PATH ?? '/usr/bin/chromium';

await build({
  configFile: join(root, 'vite.config.ts'),
  logLevel: 'error',
  build: { outDir: site, emptyOutDir: true, reportCompressedSize: false },
});

/** Simulated phone with the production build of the app, and with its own server. */
export interface Phone {
  readonly server: CrmServer;
  readonly browser: BrowserContext;
  readonly page: Page;
}

export async function startPhone(seed: Seed = sampleSeed): Promise<Phone> {
  const server = await startServer({ site, seed, gateway: { hosts: { [sampleHost]: 'here' } } });
  // Uses a normal profile, like users do. In a private window, every file access is a message to another process.
  const browser = await chromium.launchPersistentContext('', {
    executablePath,
    baseURL: server.url,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  });
  const page = await browser.newPage();
  return { server, browser, page };
}

export async function signIn(page: Page, { users: [user] }: Seed = sampleSeed): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Accept', exact: true }).tap();
  await page.getByLabel('User name').fill(user?.name ?? '');
  await page.getByLabel('Password', { exact: true }).fill(user?.password ?? '');
  await page.getByRole('button', { name: 'Sign in', exact: true }).tap();
}

export async function slowDown(phone: Phone): Promise<Phone> {
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  return phone;
}

export async function stopPhone({ server, browser }: Phone): Promise<void> {
  await browser.close();
  await server.close();
}
