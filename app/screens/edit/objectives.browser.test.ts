import { observable } from 'kxs/kxobservable';
import { expect, it, vi } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { UserEdits } from '../../records/form/userEdits.ts';
import { itemsOf } from '../../templates/record.ts';
import { Objectives } from './objectives.ts';

useOfflineApp();

const tell = <Detail>(detail: Detail) => new CustomEvent('told', { detail });

it('adds, renames and removes objectives, including unsaved ones', async () => {
  const row = await sampleRecord('tasks', { ActivityId: 7 });
  const form = { row, plan: { request: { objectName: 'tasks' } }, refresh: vi.fn(), edits: new UserEdits() };
  const objectives = new Objectives(() => form);
  const held = () => itemsOf(row.currentValues, 'ActivityObjectives');
  objectives.add(tell({ newObjectiveText: 'Demo', newObjectiveCode: 'DEMO' }));
  objectives.add(tell({ newObjectiveText: 'Call back' }));
  const itemKey = { name: 'ObjectiveId', value: observable(held()[1]?.ObjectiveId) };
  objectives.rename(tell({ itemKey, newText: 'Call Tom' }));
  expect(held()).toMatchObject([
    { ObjectiveFreefmtText: 'Demo', ObjectiveCode: 'DEMO', CompletedFlag: false },
    { ObjectiveFreefmtText: 'Call Tom', ObjectiveCode: null, CompletedFlag: false },
  ]);
  const action = { label: 'Delete', name: 'delete', value: 'DELETE' };
  objectives.remove(tell({ itemKey: { name: 'ObjectiveCode', value: 'DEMO' }, action, related: undefined }));
  expect(held()).toMatchObject([{ ObjectiveFreefmtText: 'Call Tom' }]);
});
