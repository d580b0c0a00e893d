import { demoDefinition } from '../definition/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { currentDemo } from './currentDemo.ts';

/** Only who begins a demonstration loads what builds it. */
export function registerDemo(runtime: Runtime): void {
  runtime.fill(demoDefinition, async () => currentDemo().session?.getAppDefinition());
}
