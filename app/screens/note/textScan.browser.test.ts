import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type Runtime, startCore } from 'vkcore';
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

let runtime: Runtime;
let offers: boolean[];

beforeEach(async () => {
  offers = [];
  runtime = startCore(await new SimulatedPhone().start());
  const ViewModel = class extends NoteViewModel {
    constructor(parameters: ConstructorParameters<typeof NoteViewModel>[0]) {
      super(parameters);
      offers.push(this.enableTextscan);
    }
  };
  runtime.fill(screenLoader, async () => ({ view: '', ViewModel }));
});
afterEach(() => runtime.end());

it('reads notes from photos unless developers have switched that off', async () => {
  for (const settings of [{ logLevel: 'info' }, { enableTextscan: false }]) {
    keepDeveloperSettings(settings);
    await VkRouter.getInstance().navigate('note', note);
  }
  expect(offers).toEqual([true, false]);
});
