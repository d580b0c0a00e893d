import { log } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

async function download(): Promise<string> {
  const exporter = log.LogCategorize.getInstance();
  const archive = await exporter.exportApplicationLogForWeb();
  const href = URL.createObjectURL(archive);
  make('a', { href, download: exporter.getTodayExportZipName() }).click();
  URL.revokeObjectURL(href);
  return `${archive.size} bytes`;
}

export const piece: Piece = {
  title: 'Logs',
  render(host) {
    const logger = log.VKCoreLogger.getLogger();
    const text = labelledInput('Text', 'Save failed');
    const level = labelledInput('Level', 'error');
    host.append(
      make('div', { className: 'workbench-form' }, text.field, level.field),
      actionsWithLog({
        'Log an error': () => logger.error(new Error(text.input.value)),
        'Log a trace': () => logger.trace(text.input.value),
        'Set the level': () => logger.setLogLevel(level.input.value),
        'Log to the console': () => logger.enableConsoleLogging(),
        'Log to documents': () => logger.enableDocumentStoreLogging(),
        'Show the log target': () => logger.getWriteToTarget(),
        'Read documents': async () => (await log.LogDocumentStoreManager.getInstance()).getAllLogs(),
        'Download the export': download,
      }),
    );
  },
};
