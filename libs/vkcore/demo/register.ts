import { isInDemoMode } from '../definition/demoMode.ts';
import { demoDefinition } from '../definition/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { mayUploadLogs } from '../usage/hooks.ts';
import { currentDemo } from './currentDemo.ts';

/** Only who begins a demonstration loads what builds it. */
export function registerDemo(runtime: Runtime): void {
  runtime.fill(demoDefinition, async () => currentDemo().session?.getAppDefinition());
  runtime.fill(mayUploadLogs, () => !isInDemoMode());
}
