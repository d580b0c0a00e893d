import { join, resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import { type CrmServer, sampleHost, startServer } from 'crm-server';
import { type Browser, chromium, type Page } from 'playwright';
import { build } from 'vite';
import { measure } from './harness.ts';

const root = resolve(import.meta.dirname, '..');
const site = join(root, '.cache/bench-site');

/** A phone of the cheaper kind, against this machine. */
const slowness = 4;
const executablePath = process.env.CHROMIUM_PATH ?? '/usr/bin/chromium';

await build({
  configFile: join(root, 'vite.config.ts'),
  logLevel: 'error',
  build: { outDir: site, emptyOutDir: true, reportCompressedSize: false },
});

interface Phone {
  readonly server: CrmServer;
  readonly browser: Browser;
  readonly page: Page;
}

async function turnOn(): Promise<Phone> {
  const server = await startServer({ site, gateway: { hosts: { [sampleHost]: 'here' } } });
  const browser = await chromium.launch({ executablePath });
  const page = await browser.newPage({ baseURL: server.url, viewport: { width: 390, height: 844 } });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  return { server, browser, page };
}

async function turnOff({ server, browser }: Phone): Promise<void> {
  await browser.close();
  await server.close();
}

async function openLogin({ page }: Phone): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Accept' }).waitFor();
}

/** Names what the page had asked for when the login stood there. Further parts follow, and nobody waits for those. */
function noteFilesOfLogin(): void {
  const observer = new MutationObserver(() => {
    if (!document.querySelector('.login')) return;
    observer.disconnect();
    performance.mark('login', { detail: performance.getEntriesByType('resource').map(({ name }) => name) });
  });
  observer.observe(document, { childList: true, subtree: true });
}

async function sizeOfLogin(): Promise<number> {
  const phone = await turnOn();
  const { page } = phone;
  try {
    await page.addInitScript(noteFilesOfLogin);
    await openLogin(phone);
    const files: string[] = await page.evaluate(() => {
      const [mark] = performance.getEntriesByName('login');
      return mark instanceof PerformanceMark ? mark.detail : [];
    });
    const bodies = await Promise.all(files.map(async (file) => (await page.request.get(file)).body()));
    return bodies.reduce((sum, body) => sum + Math.min(body.length, gzipSync(body).length), 0);
  } finally {
    await turnOff(phone);
  }
}

console.error(`The login needs ${Math.round((await sizeOfLogin()) / 1024)} KB, compressed. The aim is 200 KB.`);

// Against a page of one line. On an idle machine, the aim of 1.5 s is some 12 times that.
measure({
  name: 'start/login on a slow phone',
  rounds: 5,
  goal: 12,
  prepare: turnOn,
  work: openLogin,
  baseline: ({ page }) => page.goto('/signed-in.html'),
  cleanUp: turnOff,
});
