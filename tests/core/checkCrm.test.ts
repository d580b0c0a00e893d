/*
 * Runs the checking script as a child process against a freshly started server and looks for
 * expected phrases in what it prints. The seed serves the documented example definition, and the
 * test varies that definition by copying it, so the module-level seed and definition stay
 * unchanged between runs. Each run has its own server, which closes when the test finishes.
 */
import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { type Seed, startServer } from 'crm-server';
import { expect, onTestFinished, test } from 'vitest';

const definition = JSON.parse(await readFile('docs/example-definition.json', 'utf8'));

const seed: Seed = {
  users: [{ name: 'ann', password: 'secret' }],
  resources: {
    accounts: {
      key: 'PartyId',
      children: { Note: 'NoteId' },
      records: [
        { PartyId: 1, OrganizationName: 'Acme Paper', City: 'Galway', Status: 'A', LastUpdateDate: '2026-12-01' },
      ],
    },
    contacts: { key: 'PersonId', records: [] },
    lookups: {
      key: 'LookupId',
      finders: { LookupsByType: ['LookupType'] },
      records: [{ LookupId: 1, LookupType: 'ACCOUNT_STATUS', LookupCode: 'A', Meaning: 'Active' }],
    },
  },
  app: { definition },
};

/** Runs the script for the first user, and returns its output. */
async function check(seed: Seed, ...options: readonly string[]): Promise<string> {
  const server = await startServer({ seed });
  onTestFinished(() => server.close());
  const command = ['--import', './scripts/ts.mjs', 'tests/checkCrm.ts', server.url, '--user', 'ann', ...options];
  const env = { ...process.env, CRM_PASSWORD: 'secret', FORCE_COLOR: '0' };
  // The error argument is ignored on purpose: a script that exits with a failure code still
  // resolves with its printed output, which the faulty cases need.
  return new Promise((resolve) => execFile('node', command, { env }, (_, output) => resolve(output)));
}

test('a server with the documented example passes the check, and a faulty one is told what is wrong', async () => {
  const output = await check(seed, '--write', 'accounts');
  expect(output).toContain('✓ Writes, accounts');
  expect(output).toContain('The app can use this server.');

  const { typeLib } = definition;
  const faulty = { ...definition, typeLib: { ...typeLib, types: [{ type: { resourceName: 'accounts' } }] } };
  expect(await check({ ...seed, app: { definition: faulty } })).toContain('"type.keys" must be an object');

  // The round trip through JSON gives a deep copy, so the later change to a field leaves the
  // shared definition alone. The search text has no spaces because JSON.stringify writes none, and
  // replace changes the first match only.
  const misspelled = JSON.parse(JSON.stringify(definition).replace('"name":"StatusLOV"', '"name":"Statuses"'));
  const [, , page] = misspelled.features[0].views;
  page.layouts[0].fieldSets[1].fields[1].name = 'Town';
  const faults = await check({ ...seed, app: { definition: misspelled } });
  expect(faults).toContain('✗ Lists of values: accounts, Status: the resource has no link with the "name" "StatusLOV"');
  expect(faults).toContain('– The definition: "Mobile.Detail" of accounts leaves out Town');
}, 120_000);
