/*
 * Checks how a parked record takes in what the user picked or created on another screen. Each test
 * fills the hand-overs, mostly under one state ID, and then calls `receiveReturnedRecords`, which
 * changes the parked row in place. So the tests look at the row's items or the picked records as
 * well as at the returned list.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { itemsOf } from '../../templates/record.ts';
import {
  createdPartner,
  joiningName,
  joiningProps,
  parkedRow,
  pickedFor,
  pickedRows,
  receiveReturnedRecords,
} from './returnedRecords.ts';

const stateId = 'summary-3';
useOfflineApp();

const opportunity = () => sampleRecord('opportunities', { OptyId: 7, Name: 'Cold room' });

test.each([
  ['ChildRevenue', 'InventoryItemId', 'products', 'InventoryItemId', [31, 12, 25]],
  ['OpportunityLead', 'LeadNumber', 'leads', 'LeadNumber', ['L3', 'L1']],
])(
  'adds picked records to %s in the order in which they were picked',
  async (childName, sourceKey, type, field, values) => {
    const row = await opportunity();
    // All leads share the LeadId 9, so the layout's mapping would give 9 twice instead of L3 and
    // L1.
    const picked = await Promise.all(values.map((value) => sampleRecord(type, { LeadId: 9, [field]: value })));
    parkedRow.put(row, stateId);
    pickedRows.put(picked, stateId);
    // For leads, the layout's own mapping is ignored.
    const targetKey = type === 'leads' ? 'LeadId' : field;
    pickedFor.put({ childName, fieldMapping: [{ sourceKey, targetKey }] }, stateId);
    expect(receiveReturnedRecords(stateId)).toEqual([row]);
    expect(itemsOf(row.currentValues, childName).map((item) => item[sourceKey])).toEqual(values);
    // The first call has taken the parked row, so nothing is left to save.
    expect(receiveReturnedRecords(stateId)).toEqual([]);
  },
);

test('links records that were picked for a related list, and saves them before the record itself', async () => {
  const row = await opportunity();
  const task = await sampleRecord('tasks', { ActivityId: 5 });
  parkedRow.put(row, stateId);
  pickedRows.put([task], stateId);
  // Without a `childName`, the link goes into the picked task: its OpportunityId gets the OptyId
  // 7.
  pickedFor.put({ fieldMapping: [{ sourceKey: 'OptyId', targetKey: 'OpportunityId' }] }, stateId);
  expect(receiveReturnedRecords(stateId)).toEqual([task, row]);
  expect(task.get('OpportunityId')).toBe(7);
});

test.each([
  ['contacts', 1],
  ['tasks', 0],
])('links a created record only if it has the expected type: %s', async (type, count) => {
  const row = await opportunity();
  parkedRow.put(row, stateId);
  joiningName.put('OpportunityContact', stateId);
  const fieldMapping = [{ sourceKey: 'PERPartyId', targetKey: 'PartyId' }];
  joiningProps.put({ targetEntity: 'contacts', fieldMapping }, stateId);
  // Stored without a state ID, unlike the values above. The task has a PartyId too, so only its
  // type keeps it from being linked.
  createdPartner.put(await sampleRecord(type, { PartyId: 5 }));
  receiveReturnedRecords(stateId);
  expect(itemsOf(row.currentValues, 'OpportunityContact')).toHaveLength(count);
});
