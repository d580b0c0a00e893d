import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { actions, type Runtime, startCore, state } from 'vkcore';

let runtime: Runtime;
beforeEach(async () => {
  runtime = startCore(await new SimulatedPhone().start());
});
afterEach(() => runtime.end());

it('changes the state and tells listeners', () => {
  const heard: unknown[] = [];
  state.store.subscribe(() => heard.push(state.store.getState().common.isOffline));
  state.store.dispatch(actions.networkStateUpdate(true));
  expect(heard).toEqual([true]);
});
