import { strToU8, zipSync } from 'fflate';
import type { FileContent, FilePlace } from 'platform';
import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { ApplicationLogFileWriter, dayBefore, formatLogDay, logFolder } from '../../log/applicationLogFileWriter.ts';
import { formatEntry } from '../../log/logEntry.ts';
import { LogLevel } from '../../log/logLevel.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { undefinedIfMissing } from '../../stores/fileStore.ts';
import { LogDocumentStoreManager } from '../logDocumentStoreManager.ts';
import { addDiagnostics } from './diagnostics.ts';
import { ExportParts } from './exportParts.ts';
import { exportText } from './exportText.ts';

/** Packs texts into a ZIP archive. The keys are their paths. */
function zipTexts(texts: ReadonlyMap<string, string>): Uint8Array<ArrayBuffer> {
  return zipSync(Object.fromEntries([...texts].map(([path, text]) => [path, strToU8(text)])), { level: 9 });
}

const dayLength = 24 * 60 * 60 * 1000;

export interface ExportedFile {
  /** The file's URL on the device. */
  readonly file: string;
  /** The file's path within the device directory. */
  readonly devicePath: string;
}

export interface LogExport {
  readonly url: ExportedFile;
  /** Codes of the failed parts, with a slash before each. Empty if there were no errors. */
  readonly exportError: string;
}

/** Returns the day from the name of an export file, such as "export_12192026.zip". */
function dayOf(name: string): Date | undefined {
  const [, month, day, year] = /^export_(\d\d)(\d\d)(\d{4})\./.exec(name) ?? [];
  return year ? new Date(Number(year), Number(month) - 1, Number(day)) : undefined;
}

/** Creates the archive that users send when something goes wrong. */
export class LogCategorize {
  readonly dirName = logFolder.path;
  readonly dirDirectory = logFolder.root;
  /** Days after which an exported text is deleted. Archives are deleted by the next export. */
  readonly deleteInterval = 7;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): LogCategorize {
    return Runtime.current.get(LogCategorize);
  }

  /** Name of the folder inside the archive. */
  getTodayExportName(): string {
    return `export_${formatLogDay(new Date())}`;
  }

  getTodayExportFileName(): string {
    return `${this.getTodayExportName()}.txt`;
  }

  getTodayExportZipName(): string {
    return `${this.getTodayExportName()}.zip`;
  }

  /**
   * For devices: exports today's log, and those of the given number of days before. Rejects if no file could be
   * written.
   */
  async exportApplicationLog(
    days: number = Constants.DEFAULT_LOG_EXPORT_WINDOW,
    withArchive = true,
  ): Promise<LogExport> {
    const fileName = this.getTodayExportFileName();
    const parts = new ExportParts();
    await this.deleteOlderFiles().catch((error: unknown) => {
      VKCoreLogger.getLogger().error('Failed to list old exports: ', error);
    });
    let url = await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_APPLICATION_LOG, async () =>
      this.createExportFile(fileName, await this.readApplicationLog(days)),
    );
    if (withArchive) {
      const archive = await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_METADATA_LOG, () =>
        this.createExportZip(fileName),
      );
      parts.errorText += archive?.exportError ?? '';
      url = archive?.url ?? url;
    }
    if (url) return { url, exportError: parts.errorText };
    const code = VKCoreErrorCode.UNABLE_TO_EXPORT_ZIP;
    throw new VKCoreError(code, `${parts.errorText}/${code}`);
  }

  /** For browsers: exports the log from the document store, and trims it to two days. */
  async exportApplicationLogForWeb(): Promise<Blob> {
    const texts = new Map<string, string>();
    const parts = new ExportParts();
    await parts.make(VKCoreErrorCode.UNABLE_TO_EXPORT_APPLICATION_LOG, async () => {
      const log = await LogDocumentStoreManager.getInstance();
      const lines = await log.getAllLogs();
      if (!lines) return;
      texts.set(this.getTodayExportFileName(), lines.join('\n') || formatEntry(LogLevel.INFO, 'Nothing was logged'));
      await log.clearOldLogs(2 * dayLength);
    });
    await addDiagnostics(texts, parts, {
      performance: 'performanceLog.txt',
      definition: 'appDef.txt',
      describe: (key) => `${key}.txt`,
      device: 'deviceInfo.txt',
    });
    return new Blob([zipTexts(texts)], { type: 'application/zip' });
  }

  /** Returns the relevant entries of today's log, and of the logs of the given number of days before. */
  async readApplicationLog(days: number): Promise<string> {
    const writer = this.runtime.get(ApplicationLogFileWriter);
    await writer.flush();
    let text = '';
    try {
      for (const name of await this.findApplicationLogs(days)) {
        text += exportText(await this.#files.readText(this.#place(name)));
      }
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to read a log file: ', error);
    }
    return (text || (await writer.getFormattedMessage())).trim();
  }

  /** Returns the names of the existing log files, oldest first. */
  async findApplicationLogs(days: number): Promise<readonly string[]> {
    const existingFiles = new Set(await this.#names());
    const possibleFiles = Array.from(
      { length: Math.min(days, Constants.MAX_APPLICATION_LOG_LIFESPAN) + 1 },
      (_, index) => ApplicationLogFileWriter.getLogFileNameForDate(dayBefore(index)),
    );
    return possibleFiles.reverse().filter((name) => existingFiles.has(name));
  }

  createExportFile(name: string, text: string): Promise<ExportedFile> {
    return this.#write(name, text);
  }

  /** Packs today's exported text into an archive, together with diagnostic data. */
  async createExportZip(exportFileName: string): Promise<LogExport> {
    const folder = this.getTodayExportName();
    const texts = new Map<string, string>();
    const parts = new ExportParts();
    try {
      texts.set(`${folder}/${exportFileName}`, await this.#files.readText(this.#place(exportFileName)));
      await addDiagnostics(texts, parts, {
        performance: `${folder}/performanceLog.log`,
        definition: `${folder}/appDefinition`,
        describe: (key) => `${folder}/describeStore/${key}`,
        device: `${folder}/deviceInfo`,
      });
      const url = await this.#write(this.getTodayExportZipName(), zipTexts(texts));
      return { url, exportError: parts.errorText };
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in writing final zip file of metadata');
      const code = VKCoreErrorCode.UNABLE_TO_WRITE_EXPORT_ZIP;
      throw new VKCoreError(code, `${parts.errorText}/${code}`, error);
    }
  }

  /**
   * Deletes old archives and texts. Must finish before an export begins: the new archive may have the same name as the
   * old one.
   */
  async deleteOlderFiles(): Promise<void> {
    for (const name of (await this.#names()).filter((name) => this.#isOld(name))) {
      try {
        await this.#files.remove(this.#place(name));
      } catch (error) {
        VKCoreLogger.getLogger().error('Failed to delete an old export: ', error);
      }
    }
  }

  get #files() {
    return this.runtime.platform.files;
  }

  #isOld(name: string): boolean {
    const day = dayOf(name);
    if (!day) return false;
    return name.includes('zip') || Math.ceil(Math.abs(Date.now() - day.getTime()) / dayLength) >= this.deleteInterval;
  }

  #place(name: string): FilePlace {
    return { ...logFolder, path: `${logFolder.path}/${name}` };
  }

  async #names(): Promise<readonly string[]> {
    return ((await undefinedIfMissing(this.#files.list(logFolder))) ?? []).map(({ name }) => name);
  }

  async #write(name: string, content: FileContent): Promise<ExportedFile> {
    const place = this.#place(name);
    await this.#files.write(place, content);
    return { file: this.runtime.platform.fileUrls.of(place), devicePath: place.path };
  }
}
