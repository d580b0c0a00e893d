/*
 * Makes random writes through two pages while the network comes and goes and mishaps are planned,
 * and then compares the server's accounts with what the answers allowed. `runTrial` sets the
 * conditions of each step, and `Writer` picks a write and notes which results are acceptable from
 * then on. Both draw from one `Random`, which the pages share, so an additional draw anywhere
 * shifts the choices after it for a given seed. The comparison only makes sense after a last sync
 * without mishaps.
 */
import { createSeed, type SiteHandler, startServer } from 'crm-server';
import { Random } from 'definition';
import type { Browser } from 'playwright';
import { signInHeaders } from '../core/signIn.ts';
import { accounts, mishaps, TrialPages } from './trialPages.ts';

/** Expected state of an account. Several names are acceptable after a write with an unknown outcome. */
interface ExpectedAccount {
  names: readonly string[];
  /** Undefined if the outcome of its deletion is unknown. */
  isGone: boolean | undefined;
}

/** Makes random writes, and remembers which ones were accepted. */
class Writer {
  readonly expectedAccounts = new Map<string, ExpectedAccount>();
  /** Whether each new account was accepted, by its `ConflictId`. */
  readonly created = new Map<string, boolean>();
  readonly refused: string[] = [];
  /**
   * Makes names and `ConflictId`s unique within a trial, so that a value found later belongs to
   * one write.
   */
  #count = 0;

  constructor(
    private readonly pages: TrialPages,
    private readonly random: Random,
    /** The name of each account, by key. */
    namesByKey: ReadonlyMap<string, string>,
  ) {
    for (const [key, name] of namesByKey) this.expectedAccounts.set(key, { names: [name], isGone: false });
  }

  async write(index: number): Promise<void> {
    // Leaves out deleted accounts and those whose deletion is uncertain, because the outcome of
    // another write to them couldn't be predicted.
    const existing = [...this.expectedAccounts].filter(([, { isGone }]) => isGone === false);
    const [key, expected] = existing[this.random.integer(0, existing.length - 1)] ?? [];
    const text = `Trial ${++this.#count}`;
    // While accounts are left, 25 % of the writes create one, 7.5 % delete (a tenth of the other
    // 75 %) and 67.5 % rename.
    if (!key || !expected || this.random.chance(0.25)) {
      const ConflictId = `trial-${this.#count}`;
      const sent = await this.pages.send(index, 'POST', '', { OrganizationName: text, ConflictId });
      // No answer counts as not accepted, which later allows the account to exist once or not at
      // all, but not twice.
      this.created.set(ConflictId, sent !== undefined && sent.status < 300);
    } else if (this.random.chance(0.1)) {
      // Set before sending, so it stays unknown if no answer comes. An answer settles it either
      // way.
      expected.isGone = undefined;
      const sent = await this.pages.send(index, 'DELETE', `/${key}`);
      if (sent) expected.isGone = sent.status < 300;
    } else {
      const sent = await this.pages.send(index, 'PATCH', `/${key}`, { OrganizationName: text });
      // The gateway has told the page that the write wasn't done.
      if (sent?.status === 502) return;
      // An answer leaves one valid name. Without one, `[A]` becomes `[A, Trial 5]`, since the
      // server may or may not have made the change.
      expected.names = sent ? [text] : [...expected.names, text];
      if (sent && sent.status >= 300) this.refused.push(`${key} could not be changed: ${sent.status}`);
    }
  }
}

export interface TrialOptions {
  readonly seed: number;
  readonly writes: number;
  readonly browser: Browser;
  readonly site: SiteHandler;
}

/** Lets two pages write while everything goes wrong. Returns lost and duplicated writes. */
export async function runTrial({ seed, writes, browser, site }: TrialOptions): Promise<readonly string[]> {
  const random = new Random(seed);
  const server = await startServer({ site, seed: createSeed({ accounts: 12 }) });
  const context = await browser.newContext();
  // Asks the server directly, not through a page, so neither the cache nor a page's lost
  // connection can colour the result. The limit must exceed the 12 accounts plus all writes.
  const readAll = async (): Promise<readonly Readonly<Record<string, unknown>>[]> => {
    const response = await fetch(`${server.url}${accounts}?limit=500&onlyData=true`, { headers: signInHeaders });
    return (await response.json()).items;
  };

  try {
    const pages = new TrialPages(context, server.url, random);
    await pages.start();
    const namesByKey = new Map(
      (await readAll()).map(({ PartyId, OrganizationName: name }) => [String(PartyId), String(name)]),
    );
    const keys = [...namesByKey.keys()];
    const writer = new Writer(pages, random, namesByKey);
    for (let step = 0; step < writes; step++) {
      if (random.chance(0.15)) await pages.setOnline(!pages.isOnline);
      // Replaces the plan at every step, so an unused mishap doesn't carry over to the next one.
      pages.plan(random.chance(0.3) ? random.pick(mishaps) : undefined);
      const index = random.integer(0, 1);
      if (random.chance(0.15))
        await pages.send(index, 'GET', random.chance(0.5) ? '' : `/${random.pick(['', ...keys])}`);
      // Now and then both pages sync at once, which must not send a write twice. `Promise.all`
      // accepts the `false` of a skipped second sync.
      if (pages.isOnline && random.chance(0.2)) await Promise.all([pages.sync(0), random.chance(0.5) && pages.sync(1)]);
      await writer.write(index);
    }

    // Clears the mishap and reconnects first, or the last sync could fail for a reason that the
    // trial itself caused.
    pages.plan(undefined);
    await pages.setOnline(true);
    const failure = await pages.sync(0);
    const pendingCount = await pages.countPending();
    const all = await readAll();
    return [
      ...writer.refused,
      ...(failure ? [`The last sync: ${failure}`] : []),
      ...(pendingCount > 0 ? [`${pendingCount} requests are still pending`] : []),
      ...[...writer.expectedAccounts].flatMap(([key, { names, isGone }]) => {
        const found = all.find(({ PartyId }) => String(PartyId) === key);
        // Equal values are a contradiction: gone but found, or not gone but not found. An unknown
        // deletion allows both.
        if (isGone !== undefined && isGone === Boolean(found))
          return [`${key} ${found ? 'was not deleted' : 'is missing'}`];
        // An account that is absent here was deleted, or may have been, so it has no name to
        // check.
        const isRight = !found || names.includes(String(found.OrganizationName));
        return isRight ? [] : [`${key} has the name ${found.OrganizationName}, not ${names.join(' or ')}`];
      }),
      ...[...writer.created].flatMap(([id, isAccepted]) => {
        const count = all.filter(({ ConflictId }) => ConflictId === id).length;
        // Two copies are always reported, even of a write that wasn't accepted. None is reported
        // only if the page had accepted it.
        return count === 1 || (count === 0 && !isAccepted) ? [] : [`${id} exists ${count} times`];
      }),
    ];
  } finally {
    await context.close();
    await server.close();
  }
}
