import type { Json } from 'platform';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { CoreSession } from '../../model/coreSession.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { PerformanceLogSyncProvider } from '../performanceLogSyncProvider.ts';
import type { ExportParts } from './exportParts.ts';

/** Names of the files in the archive. */
export interface DiagnosticNames {
  readonly performance: string;
  readonly definition: string;
  /** Returns the name for a describe document with the given key. */
  readonly describe: (key: string) => string;
  readonly device: string;
}

const textOf = (data: Json | object) => (typeof data === 'string' ? data : JSON.stringify(data));

/** Returns the stored application definition, or the one in use if none is stored. */
async function definitionText(): Promise<string> {
  const store = await DocumentStoreRegistry.getAppDefinitionStore();
  const definition = (await store?.findByKey('appDefinition')) ?? CoreSession.current.definition;
  if (!definition) throw new Error('There is no application definition');
  return textOf(definition);
}

/**
 * Adds diagnostic data: the server calls, the application definition, the server's descriptions of its types, and the
 * device.
 */
export async function addDiagnostics(
  texts: Map<string, string>,
  parts: ExportParts,
  names: DiagnosticNames,
): Promise<void> {
  const performance = PerformanceLogSyncProvider.getInstance();
  await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_PERFORMANCE_LOG, async () => {
    const lines = await performance.getPerformanceLogs();
    if (lines.length > 0) texts.set(names.performance, lines.map((line) => line.trimEnd()).join('\n'));
  });
  await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_APPDEF_LOG, async () => {
    texts.set(names.definition, await definitionText());
  });
  await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_DESC_LOG, async () => {
    const store = await DocumentStoreRegistry.getDescibeStore();
    if (!store) throw new Error('The store of describe documents is not open');
    for (const key of await store.getAllDocumentIds()) {
      const data = await store.findByKey(key);
      // A "/" in a key would create folders.
      if (data !== undefined) texts.set(names.describe(encodeURIComponent(key)), textOf(data));
    }
  });
  await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_DEVICE_LOG, async () => {
    texts.set(names.device, JSON.stringify(performance.getDeviceInfo() ?? (await performance.initDeviceInfo())));
  });
}
