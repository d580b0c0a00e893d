import { expect, test } from 'vitest';
import { RecordLedger, type Values } from './formLedger.ts';

const original = { Name: 'Quay', NextStep: 'Call', Phone: '1' };

test.for<[string, readonly Values[], number]>([
  ['what was saved last', [{ ...original, NextStep: 'Second' }], 0],
  ['an earlier value', [{ ...original, NextStep: 'First' }], 1],
  ['what nobody changed', [{ ...original, NextStep: 'Second', Phone: '' }], 1],
  ['two of them', [{ ...original, NextStep: 'Second' }, original], 1],
  ['nothing', [], 1],
])('the trial judges a server that has %s', ([, found, faults]) => {
  const ledger = new RecordLedger({ resource: 'accounts', title: 'Quay', original });
  ledger.note({ NextStep: 'First' }, 'unknown');
  ledger.note({ NextStep: 'Second' }, 'saved');
  expect(ledger.findFaults(found)).toHaveLength(faults);
});
