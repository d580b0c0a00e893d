/*
 * Checks which link an address opens per platform, using a simulated phone. The line break becomes
 * a space; map links escape just the # here, while the web search encodes the whole line.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, onTestFinished, test } from 'vitest';
import { startCore } from 'vkcore';
import { MAP_SEARCH_END_POINT } from '../../../vocabulary/endPoints.ts';
import { toMapLink } from './externalLinks.ts';

test.each([
  ['android', 'Phone', 'geo:0,0?q=%2312 Main St Cork'],
  ['ios', 'Phone', 'maps:?q=%2312 Main St Cork'],
  ['web', 'iPhone', 'maps:?q=%2312 Main St Cork'],
  ['web', 'Windows', `${MAP_SEARCH_END_POINT}%2312%20Main%20St%20Cork`],
] as const)('on %s, model %s, an address opens %s', async (platform, model, link) => {
  const runtime = startCore(await new SimulatedPhone({ platform, model }).start());
  // Ends the runtime even when the expectation fails.
  onTestFinished(() => runtime.end());
  expect(toMapLink('#12 Main St\nCork')).toBe(link);
});
