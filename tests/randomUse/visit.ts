import axe from 'axe-core';
import { sampleHost, startServer } from 'crm-server';
import { Random } from 'definition';
import { type Browser, type CDPSession, devices, type Page } from 'playwright';
import { salesperson } from '../support/signIn.ts';
import { findLeaks, type ResourceUsage } from './growth.ts';
import { watchLayout } from './layout.ts';
import { watchResults } from './model.ts';
import { measureObjects } from './objectSize.ts';
import type { InputMethod, Visit } from './settings.ts';
import { findAccessibilityProblems, waitForMotions, waitForPage, watchFocus } from './sights.ts';
import { nameSources } from './sourceMaps.ts';
import { User } from './user.ts';

interface Options extends Visit {
  readonly browser: Browser;
  /** Folder of the built app. */
  readonly site: string;
  readonly steps: number;
  readonly rounds: number;
}

/** In milliseconds. A page that is busy for longer, even on a busy machine, will never be ready. */
const pageTimeout = 30_000;

const { userAgent = '' } = devices['Pixel 7'] ?? {};
const windowOptions: Readonly<Record<InputMethod, object>> = {
  touch: { viewport: { width: 390, height: 844 }, hasTouch: true, userAgent },
  mouse: { viewport: { width: 1100, height: 800 } },
  keys: { viewport: { width: 390, height: 844 } },
  program: { viewport: { width: 390, height: 844 } },
};

/**
 * Some pieces of the workbench fail on purpose and log the error, or open a page that can't be framed. Only errors of
 * these kinds are always faults.
 */
const isFault = (text: string) => /^(?!Framing ).*(TypeError|ReferenceError|Content Security Policy)/s.test(text);

/** Pieces with samples that load forever, to show how this looks. */
const endlessPieces = /^(collections\/(lists|streams|treeView|waterfall)|kernel\/busy|tables\/tables)$/;

/** Shows all colors, including those that aren't meant for text. */
const colorsPiece = 'theme/colours';

/**
 * Runs before the page's own scripts. Makes links for calls and text messages do nothing. The browser would ask
 * whether to open another application, and ignore all input until then.
 */
function preventCalls(): void {
  const { click } = HTMLAnchorElement.prototype;
  HTMLAnchorElement.prototype.click = function () {
    if (!['tel:', 'sms:'].includes(this.protocol)) click.call(this);
  };
}

/** Uses a piece of the workbench in a new window, with the same steps in each round. */
class PieceUse {
  readonly #findings = new Map<string, string>();
  #steps: string[] = [];
  #isStuck = false;

  constructor(
    private readonly page: Page,
    private readonly devtools: CDPSession,
    private readonly options: Options,
  ) {
    page.on('pageerror', (error) => this.#addFinding(`Uncaught: ${error.stack ?? error}`));
    page.on('console', (message) => {
      if (message.type() === 'error' && isFault(message.text())) this.#addFinding(`Logged: ${message.text()}`);
    });
  }

  /** Stores the steps that first led to a finding. */
  #addFinding(finding: string): void {
    if (!this.#findings.has(finding)) this.#findings.set(finding, this.#steps.slice(-12).join('; '));
  }

  async run(): Promise<readonly string[]> {
    try {
      await this.#runRounds();
    } catch (error) {
      this.#addFinding(`Failed to continue: ${error}`);
    }
    return Promise.all(
      [...this.#findings].map(async ([finding, steps]) => `${await nameSources(finding)}\n  after: ${steps}`),
    );
  }

  async #runRounds(): Promise<void> {
    const { rounds, inputMethod, piece } = this.options;
    await this.page.goto('/dev/');
    await this.page.locator('#pieces a').first().waitFor();
    const usages: ResourceUsage[] = [];
    for (let round = 0; round < rounds; round++) {
      await this.#use();
      // A program can give an element a meaningless name.
      if (round === 0 && inputMethod !== 'program' && piece !== colorsPiece) await this.#checkAccessibility();
      usages.push(await this.#closeAndMeasure());
    }
    if (findLeaks(usages).length === 0) return;
    // Memory can grow for several rounds and then level off. Only growth that continues is a leak.
    const laterUsages: ResourceUsage[] = [];
    while (laterUsages.length < Math.max(3, rounds + 1)) {
      await this.#use();
      const usage = await this.#closeAndMeasure();
      laterUsages.push({ ...usage, kilobytes: await measureObjects(this.devtools) });
      if (laterUsages.length > 2 && findLeaks(laterUsages).length === 0) return;
    }
    for (const growth of findLeaks(laterUsages)) this.#addFinding(growth);
  }

  /** Opens the piece, and performs the same steps each time. */
  async #use(): Promise<void> {
    const { steps, seed, inputMethod, piece } = this.options;
    this.#steps = [];
    this.#isStuck = endlessPieces.test(piece);
    const random = new Random(seed);
    const isRightToLeft = random.chance(0.3);
    await this.#open(piece, isRightToLeft ? '?alone&rtl' : '?alone');
    const user = new User(this.page, this.devtools, random, inputMethod);
    for (let step = 0; step < steps; step++) await this.#step(user, random);
    await this.#waitUntilIdle();
  }

  async #open(piece: string, options = ''): Promise<void> {
    await this.page.evaluate((hash) => location.assign(hash), `#${piece}${options}`);
    await this.page.locator(`#stage[data-drawn="${piece}"]`).waitFor({ state: 'attached' });
    if (!(await this.page.getByText('Start the core first:').isVisible())) return;
    await this.#open('core/bootstrap');
    await this.page.getByLabel('Password').fill(salesperson.password);
    await this.page.getByRole('button', { name: 'Start', exact: true }).click();
    await this.page.locator('.workbench-log li').first().waitFor();
    await this.#open(piece, options);
  }

  async #step(user: User, random: Random): Promise<void> {
    this.#steps.push(await user.act());
    // Some steps follow immediately, others only when the page is ready.
    if (random.chance(0.3)) await this.#checkResults();
    // Touch users don't need the focus, and a program may remove the focused element.
    if (!['mouse', 'keys'].includes(this.options.inputMethod)) return;
    const findLost = () => this.page.evaluate(() => window.findLostFocus());
    if (!(await findLost())) return;
    await this.#waitUntilIdle();
    const lost = await findLost();
    if (lost) this.#addFinding(`Lost the focus, which was on ${lost}`);
  }

  /** Checks what the page shows. Live data pauses in the meantime, or it would change between the reads. */
  async #checkResults(): Promise<void> {
    await this.page.evaluate(() => document.documentElement.toggleAttribute('data-paused', true));
    if (await this.#waitUntilIdle()) {
      const wrong = await this.page.evaluate(async () => [
        ...(await window.findWrongResults()),
        ...window.findMisplacedParts(),
      ]);
      for (const each of wrong) this.#addFinding(`Wrong: ${each}`);
    }
    await this.page.evaluate(() => document.documentElement.toggleAttribute('data-paused', false));
  }

  /** Returns false if the page is still busy. */
  async #waitUntilIdle(): Promise<boolean> {
    // A page that was busy for too long before won't be ready now.
    const busyReason = await this.page.evaluate(waitForPage, this.#isStuck ? 1000 : pageTimeout);
    if (busyReason && !this.#isStuck) this.#addFinding(`Busy forever: ${busyReason}`);
    this.#isStuck ||= busyReason !== undefined;
    await this.page.evaluate(waitForMotions);
    return busyReason === undefined;
  }

  async #checkAccessibility(): Promise<void> {
    await this.page.evaluate(axe.source);
    // Stops loading animations, which would otherwise be checked at a random moment.
    await this.page.emulateMedia({ reducedMotion: 'reduce' });
    await this.page.evaluate(waitForMotions);
    for (const problem of await this.page.evaluate(findAccessibilityProblems))
      this.#addFinding(`Accessibility problem: ${problem}`);
    await this.page.emulateMedia({ reducedMotion: null });
  }

  async #closeAndMeasure(): Promise<ResourceUsage> {
    // If a field is removed while its label is hovered, Chromium keeps the field in memory. Taps leave labels hovered.
    await this.page.mouse.move(0, 0);
    // While a window for signing in is open, the login screen waits for its result and stays in memory.
    for (const other of this.page.context().pages()) if (other !== this.page) await other.close();
    await this.page.evaluate(() => location.assign('#'));
    await this.page.locator('#stage:empty').waitFor({ state: 'attached' });
    this.#isStuck = false;
    await this.#waitUntilIdle();
    await this.devtools.send('HeapProfiler.collectGarbage');
    const { metrics } = await this.devtools.send('Performance.getMetrics');
    const read = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
    return {
      nodes: read('Nodes'),
      listeners: read('JSEventListeners'),
      kilobytes: Math.round(read('JSHeapUsedSize') / 1024),
    };
  }
}

/**
 * Uses a piece of the workbench with random actions. Returns the problems found, each with the steps that led to it.
 */
export async function visit(options: Options): Promise<readonly string[]> {
  const { browser, site, inputMethod } = options;
  const server = await startServer({ site, gateway: { hosts: { [sampleHost]: 'here' } } });
  const context = await browser.newContext({
    baseURL: server.url,
    serviceWorkers: 'block',
    ...windowOptions[inputMethod],
  });
  context.setDefaultTimeout(180_000);
  try {
    await context.addInitScript(watchFocus);
    await context.addInitScript(watchResults);
    await context.addInitScript(watchLayout);
    await context.addInitScript(preventCalls);
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    await devtools.send('Performance.enable');
    return await new PieceUse(page, devtools, options).run();
  } finally {
    await context.close();
    await server.close();
  }
}
