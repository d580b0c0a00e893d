import type { Json } from 'platform';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { CoreSession } from '../../model/coreSession.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { PerformanceLogSyncProvider } from '../performanceLogSyncProvider.ts';
import type { ExportParts } from './exportParts.ts';

/** What the archive calls its files. */
export interface DiagnosticNames {
  readonly performance: string;
  readonly definition: string;
  /** Of a describe document, by its key. */
  readonly describe: (key: string) => string;
  readonly device: string;
}

const textOf = (data: Json | object) => (typeof data === 'string' ? data : JSON.stringify(data));

/** The stored application definition, else the one in use. */
async function definitionText(): Promise<string> {
  const store = await DocumentStoreRegistry.getAppDefinitionStore();
  const definition = (await store?.findByKey('appDefinition')) ?? CoreSession.current.definition;
  if (!definition) throw new Error('There is no application definition');
  return textOf(definition);
}

/** Adds what tells of the app's state: its server calls, its definition, what servers say of their types, the device. */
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
      // A "/" in a key would make folders.
      if (data !== undefined) texts.set(names.describe(encodeURIComponent(key)), textOf(data));
    }
  });
  await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_DEVICE_LOG, async () => {
    texts.set(names.device, JSON.stringify(performance.getDeviceInfo() ?? (await performance.initDeviceInfo())));
  });
}
