import { type CrmServer, createSeed, type Fault, sampleHost, startServer } from 'crm-server';
import { Random } from 'definition';
import type { Browser } from 'playwright';
import { signInHeaders } from '../core/signIn.ts';
import { describePages } from '../support/journey.ts';
import { RecordLedger, type Values } from './formLedger.ts';
import { type FormResource, FormUser, formKinds } from './formUser.ts';
import { TrialWindow } from './trialWindow.ts';

export interface ScreenTrialOptions {
  readonly seed: number;
  /** Number of forms to fill in. */
  readonly forms: number;
  readonly browser: Browser;
  /** Folder of the built app. */
  readonly site: string;
}

const resources = ['accounts', 'opportunities'] as const satisfies readonly FormResource[];
const restPath = '/crmRestApi/resources';

async function read(server: CrmServer, resource: FormResource): Promise<readonly Values[]> {
  const response = await fetch(`${server.url}${restPath}/latest/${resource}?limit=500`, { headers: signInHeaders });
  return (await response.json()).items;
}

/** Returns the texts of an account's notes. */
async function readNotes(server: CrmServer, key: unknown): Promise<readonly string[]> {
  const address = `${server.url}${restPath}/latest/accounts/${key}/child/Note?limit=500`;
  const { items } = await (await fetch(address, { headers: signInHeaders })).json();
  return items.map(({ NoteTxt }: Values) => Buffer.from(String(NoteTxt), 'base64').toString());
}

/** Makes the next write fail in a random way. Returns a function that cancels this. */
function planFault(server: CrmServer, random: Random): () => void {
  const on = `${random.pick(['POST', 'PATCH'])} ${restPath}/*`;
  return server.fail(
    random.pick<Fault>([
      { on, drop: 'before the work' },
      { on, drop: 'after the work' },
      { on, drop: 'after the work' },
      { on, malformed: true },
      { on, status: 500 },
      { on, status: 503, times: 4 },
      { on, delay: 2000 },
    ]),
  );
}

/** Opens a form and fills it in, then saves it, discards it, or has the app killed during the save. */
async function fillInForm(user: FormUser, random: Random, ledgers: RecordLedger[], count: number): Promise<void> {
  const { window } = user;
  const resource = random.pick(resources);
  const titles = new Set(await user.openList(resource));
  const visibleLedgers = ledgers.filter(({ record }) => record.resource === resource && titles.has(record.title));
  const existing = random.chance(0.75) ? visibleLedgers[random.integer(0, visibleLedgers.length - 1)] : undefined;
  const ledger = existing ?? new RecordLedger({ resource, title: `Trial ${count}` });
  const { title } = ledger.record;
  if (existing && resource === 'accounts' && random.chance(0.25)) {
    const [text, outcome] = await user.writeNote(title);
    ledger.notes.set(text, outcome);
    return;
  }
  if (!existing) ledgers.push(ledger);
  await (existing ? user.openExisting(title) : user.openNew(title));
  if (random.chance(0.2)) await window.setOnline(!window.isOnline);
  const values = await user.change(resource);
  if (random.chance(0.15)) return user.goBack();
  if (random.chance(0.85)) {
    ledger.recordSave(values, await user.save());
    return;
  }
  await user.pressSave();
  await window.kill();
  ledger.recordSave(values, 'unknown');
  await window.setOnline(true);
  await window.start();
}

/** Compares all records with the outcomes that the forms reported. */
async function findFaults(server: CrmServer, ledgers: readonly RecordLedger[]): Promise<readonly string[]> {
  const found = await Promise.all(resources.map(async (resource) => [resource, await read(server, resource)] as const));
  const records = new Map(found);
  const faults = ledgers.map(async (ledger) => {
    const { resource, title } = ledger.record;
    const name = formKinds[resource].title;
    const recordsWithTitle = (records.get(resource) ?? []).filter((values) => values[name] === title);
    const notes = ledger.notes.size > 0 ? await readNotes(server, recordsWithTitle[0]?.PartyId) : [];
    return [...ledger.findFaults(recordsWithTitle), ...ledger.findNoteFaults(notes)];
  });
  return (await Promise.all(faults)).flat();
}

/**
 * Lets a salesperson fill in forms while the connection drops, the server fails and the app is killed. Returns lost,
 * duplicated and unexpected changes. The same seed makes the same decisions, but not at exactly the same times.
 */
export async function runScreenTrial({ seed, forms, browser, site }: ScreenTrialOptions): Promise<readonly string[]> {
  const random = new Random(seed);
  const server = await startServer({
    site,
    seed: createSeed({ accounts: 20, primingEnabled: true }),
    gateway: { hosts: { [sampleHost]: 'here' } },
  });
  const viewport = { width: 390, height: 844 };
  const context = await browser.newContext({ baseURL: server.url, viewport, serviceWorkers: 'block' });
  context.setDefaultTimeout(90_000);
  try {
    const window = new TrialWindow(context);
    await window.start();
    const ledgers: RecordLedger[] = [];
    for (const resource of resources) {
      const name = formKinds[resource].title;
      for (const original of await read(server, resource)) {
        const isReadOnly = original.UpdateFlag === false;
        if (!isReadOnly) ledgers.push(new RecordLedger({ resource, title: String(original[name]), original }));
      }
    }
    const user = new FormUser(window, random);
    // Otherwise a list may not be stored on the phone yet when the connection drops.
    for (const resource of resources) await user.openList(resource);
    let cancelFault = () => {};
    for (let count = 1; count <= forms; count++) {
      cancelFault();
      if (random.chance(0.5)) cancelFault = planFault(server, random);
      await fillInForm(user, random, ledgers, count);
    }
    cancelFault();
    await window.setOnline(true);
    return await repeatUntilEmpty(async () => {
      await window.sendRefusedAgain();
      return findFaults(server, ledgers);
    });
  } catch (error) {
    await describePages(context);
    throw error;
  } finally {
    await context.close();
    await server.close();
  }
}

/** Repeats the comparison for a while, because the phone sends pending writes in the background. */
async function repeatUntilEmpty(find: () => Promise<readonly string[]>): Promise<readonly string[]> {
  let faults = await find();
  for (let attemptsLeft = 60; attemptsLeft > 0 && faults.length > 0; attemptsLeft--) {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    faults = await find();
  }
  return faults;
}
