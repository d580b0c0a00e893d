/*
 * Feeds user agents to `AgentUtils.getAgentInfo` and compares each result with one line of text.
 * The compared fields are joined by spaces in a fixed order, so "ios tablet safari 17.5 webkit
 * 605.1" reads as system, device, browser with version and engine with version.
 */
import { expect, test } from 'vitest';
import { AgentUtils } from './agent.ts';

const webkit = 'AppleWebKit/537.36 (KHTML, like Gecko)';

test.each([
  [
    `Mozilla/5.0 (Linux; Android 14; Pixel 8) ${webkit} Version/4.0 Chrome/126.0.1 Mobile Safari/537.36`,
    'android phone chrome 126 blink 126',
  ],
  [
    `Mozilla/5.0 (Linux; Android 14; SM-X200) ${webkit} Chrome/126.0.1 Safari/537.36`,
    'android tablet chrome 126 blink 126',
  ],
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148',
    'ios phone unknown 0 unknown 0',
  ],
  [
    'Mozilla/5.0 (iPad; CPU OS 17_5) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.5 Mobile Safari/604.1',
    'ios tablet safari 17.5 webkit 605.1',
  ],
  [
    `Mozilla/5.0 (Windows NT 6.1) ${webkit} Chrome/27.0.1453.93 Safari/537.36`,
    'windows others chrome 27 webkit 537.36',
  ],
  [
    `Mozilla/5.0 (Windows NT 10.0) ${webkit} Chrome/126.0 Safari/537.36 Edg/125.0`,
    'windows others edge-chromium 125 blink 125',
  ],
  ['Mozilla/5.0 (X11; Linux x86_64; rv:127.0) Gecko/20100101 Firefox/127.0', 'linux others firefox 127 gecko 20100101'],
  ['Mozilla/5.0 (Windows NT 6.3; Trident/7.0; rv:11.0) like Gecko', 'windows others ie 11 trident 7'],
])('detects the platform from "%s"', (agent, expected) => {
  const info = AgentUtils.getAgentInfo(agent);
  const { os, deviceType, browser, browserVersion, engine, engineVersion } = info;
  expect([os, deviceType, browser, browserVersion, engine, engineVersion].join(' ')).toBe(expected);
  // The second call with the same agent takes the stored result, which must equal the first one.
  // The hash, which the text above leaves out, is compared here too.
  expect(AgentUtils.getAgentInfo(agent)).toEqual(info);
});
