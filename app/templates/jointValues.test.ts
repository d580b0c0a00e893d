import { expect, test } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { findJointNames } from './jointValues.ts';

useOfflineApp();

test.for([
  ['SalesStage', ['StatusCode', 'WinProb'], ['EffectiveDate', 'Name']],
  // Otherwise, a deal could be won on a day that a colleague only expected.
  ['StatusCode', ['SalesStage', 'EffectiveDate'], ['Name']],
  ['EffectiveDate', ['StatusCode'], ['SalesStage']],
  ['TargetPartyId', ['PrimaryContactId'], ['StatusCode']],
  ['Revenue', ['CurrencyCode'], ['SalesStage']],
  ['Name', [], ['Revenue']],
] as const)("%s of a deal is never combined with a colleague's %j, but with their %j", async ([name, joint, free]) => {
  const names = findJointNames((await sampleRecord('opportunities', {})).getDefinition().typeDefinition, name);
  expect(names).toEqual(expect.arrayContaining([...joint]));
  expect(names.filter((each) => free.some((other) => other === each))).toEqual([]);
});
