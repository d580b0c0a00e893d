/*
 * Connects the logger's `documentStoreLogWriter` to the runtime's instance, which is looked up
 * only when the factory runs.
 */
import { documentStoreLogWriter } from '../log/vkCoreLogger.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { DocumentStoreLogWriter } from './documentStoreLogWriter.ts';

export function registerUsage(runtime: Runtime): void {
  runtime.provide(documentStoreLogWriter, () => runtime.get(DocumentStoreLogWriter));
}
