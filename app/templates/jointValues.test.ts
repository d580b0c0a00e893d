import { expect, test } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { findJointNames } from './jointValues.ts';

useOfflineApp();

test.for([
  ['opportunities', 'SalesStage', ['StatusCode', 'WinProb'], ['EffectiveDate', 'Name']],
  // Otherwise, a deal could be won on a day that a colleague only expected.
  ['opportunities', 'StatusCode', ['SalesStage', 'EffectiveDate'], ['Name']],
  ['opportunities', 'EffectiveDate', ['StatusCode'], ['SalesStage']],
  ['opportunities', 'TargetPartyId', ['PrimaryContactId'], ['StatusCode']],
  ['opportunities', 'Revenue', ['CurrencyCode'], ['SalesStage']],
  ['opportunities', 'Name', [], ['Revenue']],
  // Otherwise, an email to the new contact could go to the one before.
  ['leads', 'PrimaryContactId', ['PrimaryContactEmailAddress', 'PrimaryContactPhoneNumber'], ['Name']],
  ['leads', 'PrimaryContactEmailAddress', ['PrimaryContactId', 'PrimaryContactPhoneNumber'], ['Name']],
] as const)(
  "of %s, %s is never combined with a colleague's %j, but with their %j",
  async ([type, name, joint, free]) => {
    const names = findJointNames((await sampleRecord(type, {})).getDefinition().typeDefinition, name);
    expect(names).toEqual(expect.arrayContaining([...joint]));
    expect(names.filter((each) => free.some((other) => other === each))).toEqual([]);
  },
);
