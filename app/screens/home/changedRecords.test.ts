import { expect, test, vi } from 'vitest';
import { model, services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { followChangedRecords } from './changedRecords.ts';

useOfflineApp();

test('refreshes the stored list of a card whose records have changed on the server, and only then', async () => {
  const searches = [{ id: 'open', name: 'Open', default: true, sort: undefined }];
  vi.spyOn(services.ElasticDataProvider.prototype, 'getListOfSavedSearches').mockResolvedValue(searches);
  const fetchSpy = vi
    .spyOn(services.DataBroker.prototype, 'fetchObjects')
    .mockResolvedValue(new model.CollectionOfRows());
  const answer = async (type: 'SUCCESS' | 'REMOTE_SUCCESS', ...keys: readonly number[]) => {
    const rows = await Promise.all(keys.map((ActivityId) => sampleRecord('tasks', { ActivityId })));
    const page = Object.assign(new model.CollectionOfRows(), { rows, isCachedAnswer: type === 'SUCCESS' });
    const data = { rows: page, totalCount: keys.length, cardSetting: {}, savedSearchRun: false };
    const loading = { isLoading: false, isRemoteLoading: false };
    const action = { type: `FETCH_HOME_PAGE_CARD_${type}`, key: 'tasks', data, ...loading } as const;
    state.store.dispatch(Object.assign(action, { stage: type === 'SUCCESS' ? 'device' : 'final' } as const));
  };
  const end = followChangedRecords('tasks');
  await answer('SUCCESS', 1, 2);
  await answer('REMOTE_SUCCESS', 2, 1);
  await answer('SUCCESS', 1, 2);
  await answer('REMOTE_SUCCESS', 1, 2, 3);
  await vi.waitFor(() => expect(fetchSpy).toHaveBeenCalled());
  expect(fetchSpy.mock.calls).toMatchObject([[{ resourceName: 'tasks', savedSearchQueryId: 'open' }]]);
  end();
});
