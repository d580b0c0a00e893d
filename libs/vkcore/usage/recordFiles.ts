/*
 * Sets up the record files with their names, write intervals and error titles. The synced logs are
 * renamed to a second file for an upload and deleted once the server has them, while the archives
 * only have records appended. Reads flush the queue first, so that records still waiting there can
 * be part of the result. Local reads return parsed records, except for the performance logs, which
 * come back as raw lines.
 */
import type { Json } from 'platform';
import { Runtime } from '../runtime/runtime.ts';
import { RecordFile, SyncedRecordFile } from './recordFile.ts';
import { isRecord, parseRecord } from './recordLines.ts';

export class UsageFileWriter extends SyncedRecordFile {
  constructor() {
    super({ fileName: 'usageLog.log', syncFileName: 'usageLogSync.log' });
  }

  readUsageLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

export class UserActionFileWriter extends SyncedRecordFile {
  constructor() {
    // With this title, a failed write is reported as "Unable to write user action log message to
    // log file"; the space at the end keeps the words apart.
    super({ fileName: 'userAction.log', syncFileName: 'userActionSync.log', period: 1500, title: 'user action ' });
  }

  readUserActionLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

export class PerformanceLogFileWriter extends SyncedRecordFile {
  constructor(runtime: Runtime) {
    const names = { fileName: 'performanceLog.log', syncFileName: 'performanceLogSync.log' };
    super({ ...names, title: 'performance ' }, runtime);
  }

  static getInstance(): PerformanceLogFileWriter {
    return Runtime.current.get(PerformanceLogFileWriter);
  }

  get logFlush(): boolean {
    return this.queue.flushing;
  }

  /** While this is off, records stay in the queue and aren't written to the file. */
  setLogFlush(on: boolean): void {
    this.queue.flushing = on;
  }

  readPerformanceLogs(): Promise<readonly string[]> {
    return this.readLines();
  }
}

export class RecentItemFileWriter extends SyncedRecordFile {
  constructor() {
    super({ fileName: 'recentItem.log', syncFileName: 'recentItemSync.log', period: 5000, title: 'recent item ' });
  }

  /**
   * Parses the lines that the base class returns as text. `RecentItemsProvider` keeps only objects
   * when it shortens the log, so with plain text it would write nothing back and then delete the
   * old records.
   */
  override async readForServerSync(): Promise<readonly Json[] | undefined> {
    const lines = await super.readForServerSync();
    return lines?.map((line) => parseRecord(String(line))).filter(isRecord);
  }

  readRecentItemLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

/** Archives are never trimmed. Reading them fails if a line isn't a record. */
abstract class RecordArchive extends RecordFile {
  constructor(fileName: string) {
    super({ fileName });
  }

  protected override async readRecords(): Promise<readonly Json[]> {
    return (await this.readLines()).map((line): Json => JSON.parse(line));
  }
}

export class UsageArchiveFileWriter extends RecordArchive {
  constructor() {
    super('usageArchiveLog.log');
  }

  readUsageLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

export class UserActionArchiveFileWriter extends RecordArchive {
  constructor() {
    super('userActionArchiveLog.log');
  }

  readUserActionLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

export class PerformanceArchiveFileWriter extends RecordArchive {
  constructor() {
    super('performanceArchiveLog.log');
  }

  /**
   * Doesn't parse the lines, so a broken one doesn't make this read fail, unlike in the other
   * archives.
   */
  readPerformanceLogs(): Promise<readonly string[]> {
    return this.readLines();
  }
}
