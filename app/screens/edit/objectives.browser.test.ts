/*
 * Runs the objective handlers against sample records and checks the child rows that they leave in
 * the record. Every test passes a plain object with the four form members that the class uses, and
 * calls the handlers directly with events made here. The handlers return nothing, so the tests
 * read the result back from the row's current values.
 */
import { observable } from 'kxs/kxobservable';
import { expect, it, vi } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { UserEdits } from '../../records/form/userEdits.ts';
import { itemsOf } from '../../templates/record.ts';
import { Objectives } from './objectives.ts';

useOfflineApp();

/**
 * The handlers read only `detail`, so the name of the event doesn't matter.
 */
const createEvent = <Detail>(detail: Detail) => new CustomEvent('change', { detail });

it('adds, renames and removes objectives, including unsaved ones', async () => {
  const row = await sampleRecord('tasks', { ActivityId: 7 });
  const form = { row, options: { request: { objectName: 'tasks' } }, refresh: vi.fn(), edits: new UserEdits() };
  const objectives = new Objectives(() => form);
  const current = () => itemsOf(row.currentValues, 'ActivityObjectives');
  objectives.add(createEvent({ newObjectiveText: 'Demo', newObjectiveCode: 'DEMO' }));
  objectives.add(createEvent({ newObjectiveText: 'Call back' }));
  // The second objective has no code, so it's looked up by its ObjectiveId. The observable covers
  // keys that `find` has to unwrap, while the removal below passes a plain value.
  const itemKey = { name: 'ObjectiveId', value: observable(current()[1]?.ObjectiveId) };
  objectives.rename(createEvent({ itemKey, newText: 'Call Tom' }));
  expect(current()).toMatchObject([
    { ObjectiveFreefmtText: 'Demo', ObjectiveCode: 'DEMO', CompletedFlag: false },
    { ObjectiveFreefmtText: 'Call Tom', ObjectiveCode: null, CompletedFlag: false },
  ]);
  const action = { label: 'Delete', name: 'delete', value: 'DELETE' };
  objectives.remove(createEvent({ itemKey: { name: 'ObjectiveCode', value: 'DEMO' }, action, related: undefined }));
  expect(current()).toMatchObject([{ ObjectiveFreefmtText: 'Call Tom' }]);
});

it('objectives that are ticked in the report of a past visit are completed', async () => {
  for (const [days, CompletedFlag] of [
    [-1, true],
    [1, false],
  ] as const) {
    // With -1 day, the visit started yesterday, so the start isn't after now and the flag is true.
    // With 1 day, it starts tomorrow and the flag is false.
    const ActivityStartDate = new Date(Date.now() + days * 86_400_000).toISOString();
    const row = await sampleRecord('callReports', { ActivityId: 7, ActivityStartDate });
    const form = { row, options: { request: { objectName: 'callReports' } }, refresh: vi.fn(), edits: new UserEdits() };
    new Objectives(() => form).add(createEvent({ newObjectiveText: 'Measure' }));
    expect(itemsOf(row.currentValues, 'ActivityObjectives')).toMatchObject([{ CompletedFlag }]);
  }
});

it('an objective stays completed if the user removes it and selects it again', async () => {
  const demo = { ObjectiveId: 3, ObjectiveCode: 'DEMO', ObjectiveFreefmtText: 'Demo', CompletedFlag: true };
  const row = await sampleRecord('tasks', { ActivityId: 7, ActivityObjectives: { items: [demo] } });
  // A removed objective is looked up in the snapshot, so the snapshot has to contain it before the
  // removal.
  row.createSnapshot(true);
  const form = { row, options: { request: { objectName: 'tasks' } }, refresh: vi.fn(), edits: new UserEdits() };
  const objectives = new Objectives(() => form);
  const action = { label: 'Delete', name: 'delete', value: 'DELETE' };
  objectives.remove(createEvent({ itemKey: { name: 'ObjectiveCode', value: 'DEMO' }, action, related: undefined }));
  objectives.add(createEvent({ newObjectiveText: 'Demo', newObjectiveCode: 'DEMO' }));
  // A newly created objective would fail here: in a task, its CompletedFlag would be false.
  expect(itemsOf(row.currentValues, 'ActivityObjectives')).toEqual([demo]);
  // The restored copy equals the saved objective, so removing and adding it leaves nothing to
  // save.
  expect(row.getChanges()).toEqual({});
});
