import { isInDemoMode } from '../definition/demoMode.ts';
import { demoDefinition } from '../definition/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { mayUploadLogs } from '../usage/hooks.ts';
import { currentDemo } from './currentDemo.ts';

/** Must not import the code that builds a demonstration: only users who start one load it. */
export function registerDemo(runtime: Runtime): void {
  runtime.provide(demoDefinition, async () => currentDemo().session?.getAppDefinition());
  runtime.provide(mayUploadLogs, () => !isInDemoMode());
}
