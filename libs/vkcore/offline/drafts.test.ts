import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it } from 'vitest';
import { closeFormerUsersData } from '../definition/offlineSwitches.ts';
import { VKCoreProperties } from '../model/coreProperties.ts';
import { CoreSession } from '../model/coreSession.ts';
import { Runtime } from '../runtime/runtime.ts';
import { startCore } from '../start.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { keepDraft, readDrafts, removeDraft } from './drafts.ts';
import { PersistenceManager } from './persistenceManager.ts';

afterEach(() => Runtime.current.end());

it.each([false, true])(
  'keeps drafts for the next run until their user leaves, in documents: %s',
  async (inDocuments) => {
    const phone = new SimulatedPhone();
    const start = async () => {
      startCore(await phone.start());
      CoreSession.current.properties = Object.assign(new VKCoreProperties(), { useDocumentStoreForCache: inDocuments });
      WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
    };
    await start();
    await Promise.all(['3', '1', '2', '1'].map((key, place) => keepDraft(key, `draft ${place}`)));
    await removeDraft('2');
    await start();
    const kept = [
      { key: '1', data: 'draft 3' },
      { key: '3', data: 'draft 0' },
    ];
    expect(await readDrafts()).toEqual(kept);

    closeFormerUsersData();
    await keepDraft('4', 'of somebody else');
    expect(await readDrafts()).toEqual([]);
    await start();
    expect(await readDrafts()).toEqual(kept);

    await (await PersistenceManager.getInstance()).clearAllTables('lars@crm');
    expect(await readDrafts()).toEqual([]);
  },
);
