import type { FilePlace } from 'platform';
import { Constants } from '../constants/index.ts';
import { Runtime } from '../runtime/runtime.ts';
import { DeviceFileWriter } from './deviceFileWriter.ts';
import { LevelledLogWriter } from './levelledLogWriter.ts';
import { formatEntry, formatFullEntry } from './logEntry.ts';
import { LogLevel } from './logLevel.ts';
import { LogQueue } from './logQueue.ts';
import { printer } from './print.ts';

/** Folder of the log files. The log export writes its files here, too. */
export const logFolder: FilePlace = { root: 'data', path: 'logs' };

/** Formats a date as month, day and year, in eight digits. */
export function formatLogDay(date: Date): string {
  const [month, day] = [date.getMonth() + 1, date.getDate()].map((value) => String(value).padStart(2, '0'));
  return `${month}${day}${date.getFullYear()}`;
}

/** Returns the date `days` days ago, at noon, so that daylight saving time can't shift it to another day. */
export function dayBefore(days: number): Date {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() - days, 12);
}

/** Writes the log to the device, one file per day. */
export class ApplicationLogFileWriter extends LevelledLogWriter {
  readonly target = 'file';
  readonly #queue: LogQueue<string>;
  #fileName = ApplicationLogFileWriter.getTodayLogFileName();
  #file: DeviceFileWriter;
  #oldFilesRemoved = false;

  /** Throws in a browser, which has no device files. */
  constructor(private readonly runtime: Runtime) {
    super();
    this.#file = new DeviceFileWriter(logFolder.path, this.#fileName, runtime);
    this.#queue = new LogQueue(1000, (entries) => this.#write(entries), runtime);
  }

  static getInstance(): ApplicationLogFileWriter {
    return Runtime.current.get(ApplicationLogFileWriter);
  }

  static getLogFileNameForDate(date: Date): string {
    return `application_${formatLogDay(date)}.log`;
  }

  static getTodayLogFileName(): string {
    return ApplicationLogFileWriter.getLogFileNameForDate(new Date());
  }

  /** Writes pending messages, so that readers find the complete log. */
  flush(): Promise<void> {
    return this.#queue.flush();
  }

  /** Content of the log export when the log files are empty. */
  async getFormattedMessage(): Promise<string> {
    return formatEntry(LogLevel.INFO, 'Nothing was logged');
  }

  protected queue(level: LogLevel, values: readonly unknown[]): void {
    const time = new Date();
    this.#queue.add(...values.map((value) => formatFullEntry(level, value, time)));
  }

  async #write(entries: readonly string[]): Promise<void> {
    try {
      this.#switchToTodaysFile();
      await this.#file.write(`${entries.join('\n')}\n`);
      if (!this.#oldFilesRemoved) await this.#removeOldFiles();
    } catch (error) {
      printer.error('Unable to write log message to log file: ', error);
    }
  }

  #switchToTodaysFile(): void {
    const today = ApplicationLogFileWriter.getTodayLogFileName();
    if (today === this.#fileName) return;
    this.#fileName = today;
    this.#file = new DeviceFileWriter(logFolder.path, today, this.runtime);
    this.#oldFilesRemoved = false;
  }

  async #removeOldFiles(): Promise<void> {
    this.#oldFilesRemoved = true;
    const { files } = this.runtime.platform;
    const recentFileNames = Array.from({ length: Constants.MAX_APPLICATION_LOG_LIFESPAN + 1 }, (_, days) =>
      ApplicationLogFileWriter.getLogFileNameForDate(dayBefore(days)),
    );
    for (const { name } of await files.list(logFolder)) {
      if (!name.startsWith('application_') || recentFileNames.includes(name)) continue;
      await files.remove({ ...logFolder, path: `${logFolder.path}/${name}` });
    }
  }
}
