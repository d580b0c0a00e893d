/*
 * Tests the import rules on short sources given as text, against the real tables of packages and
 * libraries. No files are read, so the paths needn't exist; they only determine the package, the
 * layer and whether a file counts as a test.
 */
import { expect, test } from 'vitest';
import { findForbiddenImports } from './borders.ts';

// Each row has the end of the test's title, the path of the importing file, its source and a
// pattern for the message.
test.each([
  [
    'of a higher package by name',
    'platform/network.ts',
    `import { model } from 'vkcore';`,
    /platform must not import vkcore/,
  ],
  [
    'of a higher package by path',
    'platform/a.ts',
    `export * from '../libs/vkcore/index.ts';`,
    /must not import vkcore/,
  ],
  ['of another package by path', 'app/a.ts', `import '../platform/index.ts';`, /import platform by its name/],
  [
    'of a higher folder',
    'platform/network.ts',
    `import '../platform/simulated/run.ts';`,
    /must not import platform\/simulated/,
  ],
  ['of a type', 'libs/kx/kernel/a.ts', `import type { Row } from 'vkcore';`, /kxs must not import vkcore/],
  ['that is dynamic', 'libs/kx/kernel/a.ts', `const core = () => import('vkcore');`, /kxs must not import vkcore/],
  ['from an unlisted folder', 'platform/attic/a.ts', `import '../network.ts';`, /is missing in/],
  ['of a library outside of its folders', 'app/start.ts', `import { h } from 'preact';`, /may be imported only in/],
  ['of a test helper', 'app/start.ts', `import './common/offlineApp.testing.ts';`, /only tests, benchmarks/],
  [
    'of a test helper by its id',
    'app/start.ts',
    `import { useTestPage } from 'kxs/kxtestpage';`,
    /only tests, benchmarks/,
  ],
  ['of a Node module in browser code', 'app/start.ts', `import 'node:fs';`, /exists only in Node/],
])('finds a forbidden import %s', (_, path, source, fault) => {
  expect(findForbiddenImports(path, `\n${source}`)).toEqual([expect.stringMatching(fault)]);
  expect(findForbiddenImports(path, `\n${source}`)[0]).toContain(`${path}:2 `);
});

// The last two rows import a higher layer, `table` from `kernel`, which is allowed only because
// the importing files are tests or test helpers.
test.each([
  ['app/start.ts', `import { Runtime } from 'vkcore'; import 'platform'; import './start/view.ts';`],
  ['platform/simulated/phone.ts', `import '../network.ts';`],
  ['libs/kx/ids/kxlogger.ts', `export * from '../kernel/logger.ts'; import 'preact/hooks';`],
  ['crm-server/server.ts', `import 'node:http';`],
  ['app/dev/forms/choices.ts', `import '../../common/offlineApp.testing.ts'; import 'kxs/kxtestpage';`],
  ['libs/kx/kernel/a.testing.ts', `import '../table/table.testing.ts';`],
  ['libs/kx/kernel/a.test.ts', `import '../table/table.testing.ts';`],
])('allows the imports of %s', (path, source) => {
  expect(findForbiddenImports(path, source)).toEqual([]);
});
