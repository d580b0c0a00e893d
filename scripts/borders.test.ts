import { expect, test } from 'vitest';
import { findCrossings } from './borders.ts';

test.each([
  [
    'by package name, upwards',
    'platform/network.ts',
    `import { model } from 'vkcore';`,
    /platform may not know vkcore/,
  ],
  ['by relative path, upwards', 'platform/a.ts', `export * from '../libs/vkcore/index.ts';`, /may not know vkcore/],
  ['by relative path, out of the package', 'app/a.ts', `import '../platform/index.ts';`, /import platform by its name/],
  [
    'between folders, by relative path',
    'platform/network.ts',
    `import '../platform/simulated/run.ts';`,
    /may not know platform\/simulated/,
  ],
  ['as a type', 'libs/kx/kernel/a.ts', `import type { Row } from 'vkcore';`, /kxs may not know vkcore/],
  ['when needed', 'libs/kx/kernel/a.ts', `const core = () => import('vkcore');`, /kxs may not know vkcore/],
  ['from an unknown folder', 'platform/attic/a.ts', `import '../network.ts';`, /has no place/],
  ['of a library with a home', 'app/start.ts', `import { h } from 'preact';`, /may be imported in/],
  ['of a helper for tests', 'app/start.ts', `import './common/offlineApp.testing.ts';`, /only tests, benches/],
  ['of a helper by its id', 'app/start.ts', `import { useTestPage } from 'kxs/kxtestpage';`, /only tests, benches/],
  ['of Node in a browser', 'app/start.ts', `import 'node:fs';`, /exists in Node only/],
])('finds a wrong import %s', (_, path, source, fault) => {
  expect(findCrossings(path, `\n${source}`)).toEqual([expect.stringMatching(fault)]);
  expect(findCrossings(path, `\n${source}`)[0]).toContain(`${path}:2 `);
});

test.each([
  ['app/start.ts', `import { Runtime } from 'vkcore'; import 'platform'; import './start/view.ts';`],
  ['platform/simulated/phone.ts', `import '../network.ts';`],
  ['libs/kx/ids/kxlogger.ts', `export * from '../kernel/logger.ts'; import 'preact/hooks';`],
  ['crm-server/server.ts', `import 'node:http';`],
  ['app/dev/forms/choices.ts', `import '../../common/offlineApp.testing.ts'; import 'kxs/kxtestpage';`],
  ['libs/kx/kernel/a.testing.ts', `import '../table/table.testing.ts';`],
  ['libs/kx/kernel/a.test.ts', `import '../table/table.testing.ts';`],
])('lets %s import what it may know', (path, source) => {
  expect(findCrossings(path, source)).toEqual([]);
});
