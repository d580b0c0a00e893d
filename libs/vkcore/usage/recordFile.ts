import type { Json } from 'platform';
import { DeviceFileWriter } from '../log/deviceFileWriter.ts';
import { LogQueue } from '../log/logQueue.ts';
import { printer } from '../log/print.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { filledLines, isRecord, parseRecord } from './recordLines.ts';
import type { RecordLog } from './recordLog.ts';

/**
 * Maximum size in bytes of the records that are kept for another upload. Without it, a log that the server never
 * accepts would fill the device.
 */
const maxKeptBytes = 5_000_000;

export interface RecordFileSettings {
  readonly fileName: string;
  /** Milliseconds between two writes. Default: 1000. */
  readonly period?: number;
  /** Name of the log in error messages, with a space at the end. */
  readonly title?: string;
}

/** A file in the device's folder "usage", with one record per line. Records are appended in batches. */
export abstract class RecordFile extends DeviceFileWriter {
  protected readonly queue: LogQueue<string>;
  readonly #title: string;

  constructor({ fileName, period = 1000, title = '' }: RecordFileSettings, runtime?: Runtime) {
    super('usage', fileName, runtime);
    this.#title = title;
    this.queue = new LogQueue(period, (texts) => this.#append(texts.join('')), this.runtime);
  }

  delayedWrite(text: string): void {
    this.queue.add(text);
  }

  protected async readLines(): Promise<readonly string[]> {
    await this.queue.flush();
    const entry = await this.getFileEntry();
    return entry ? filledLines(await this.readAsTextFile(entry)) : [];
  }

  protected async readRecords(): Promise<readonly Json[]> {
    return (await this.readLines()).map(parseRecord).filter(isRecord);
  }

  async #append(text: string): Promise<void> {
    try {
      await this.write(text);
    } catch (error) {
      printer.error(` Unable to write ${this.#title}log message to log file: `, error);
    }
  }
}

/** A record file that is renamed before its upload, so that new records go into another file. */
export abstract class SyncedRecordFile extends RecordFile implements RecordLog {
  readonly #syncFileName: string;
  #isSyncing = false;

  constructor(settings: RecordFileSettings & { readonly syncFileName: string }, runtime?: Runtime) {
    super(settings, runtime);
    this.#syncFileName = settings.syncFileName;
  }

  async readForServerSync(): Promise<readonly Json[] | undefined> {
    await this.queue.flush();
    const newRecordsFile = await this.renameTo(this.#syncFileName);
    // If there are no new records, reads those that an earlier upload left behind.
    const entry = newRecordsFile ?? (this.#isSyncing ? undefined : await this.getFileEntry(this.#syncFileName));
    this.#isSyncing = true;
    const text = entry && (await this.readAsTextFile(entry));
    return text ? filledLines(text).filter((line) => isRecord(parseRecord(line))) : undefined;
  }

  async endSync(received: boolean): Promise<void> {
    this.#isSyncing = false;
    const leftoverFile = await this.getFileEntry(this.#syncFileName);
    if (leftoverFile && (received || leftoverFile.size > maxKeptBytes)) await this.remove(this.#syncFileName);
  }
}
