import { documentStoreLogWriter } from '../log/vkCoreLogger.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { DocumentStoreLogWriter } from './documentStoreLogWriter.ts';

export function registerUsage(runtime: Runtime): void {
  runtime.fill(documentStoreLogWriter, () => runtime.get(DocumentStoreLogWriter));
}
