/*
 * Runs one save history, an unconfirmed save and then a confirmed one, against several server
 * states and counts the faults the ledger finds.
 */
import { expect, test } from 'vitest';
import { RecordLedger, type Values } from './formLedger.ts';

const original = { Name: 'Quay', NextStep: 'Call', Phone: '1' };

test.for<[string, readonly Values[], number]>([
  ['the last saved value', [{ ...original, NextStep: 'Second' }], 0],
  ['an earlier value', [{ ...original, NextStep: 'First' }], 1],
  ['a change that nobody made', [{ ...original, NextStep: 'Second', Phone: '' }], 1],
  ['two records', [{ ...original, NextStep: 'Second' }, original], 1],
  ['no record', [], 1],
])('finds the expected faults if the server has %s', ([, found, faults]) => {
  const ledger = new RecordLedger({ resource: 'accounts', title: 'Quay', original });
  ledger.recordSave({ NextStep: 'First' }, 'unknown');
  // A confirmed save drops the earlier possibilities: NextStep goes from Call or First to Second
  // alone, so finding First is then a fault.
  ledger.recordSave({ NextStep: 'Second' }, 'saved');
  expect(ledger.findFaults(found)).toHaveLength(faults);
});
