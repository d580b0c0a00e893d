/*
 * Checks that the note screen offers text scanning according to the developer settings. A subclass
 * of the view model records `enableTextscan` whenever one is constructed, and the screen loader
 * hands out that subclass, so navigating is enough to collect the values.
 */
import { beforeEach, expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { keepDeveloperSettings } from '../../shell/developerSettings.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import NoteViewModel from './viewModel.ts';

const note = {
  objectName: 'accounts',
  childName: 'Note',
  actionType: 'create',
  botActionType: 'edit',
  parentRecordName: 'Quay Ice',
} as const;

const app = useOfflineApp();
let offers: boolean[];

beforeEach(() => {
  offers = [];
  const ViewModel = class extends NoteViewModel {
    constructor(parameters: ConstructorParameters<typeof NoteViewModel>[0]) {
      super(parameters);
      offers.push(this.enableTextscan);
    }
  };
  app.runtime.provide(screenLoader, async () => ({ view: '', ViewModel }));
});
it('offers to read text from photos unless developers have turned that off', async () => {
  // Settings that don't mention the feature leave it on, which gives true. The second settings
  // turn it off, which gives false.
  for (const settings of [{ logLevel: 'info' }, { enableTextscan: false }]) {
    keepDeveloperSettings(settings);
    await VkRouter.getInstance().navigate('note', note);
  }
  expect(offers).toEqual([true, false]);
});
