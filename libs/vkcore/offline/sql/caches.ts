/*
 * Keeps answers of the server in three tables of the local database, each under its own key: URL
 * id, query id or company id. Storing stamps the row with the current time, whatever timestamp the
 * descriptor carries. Reading fills a new descriptor from the row found, so a miss gives an empty
 * descriptor and not an error. Only BI answers are filtered by age here; for the others, the
 * timestamp is handed back with the data.
 */
import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { readFields, replace } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { BIQueryRecord } from '../descriptors/biQueryRecord.ts';
import { EnrichmentSignalRecord } from '../descriptors/enrichmentSignalRecord.ts';
import { LOVDescrip } from '../descriptors/lovDescrip.ts';

/** Stores complete answers: lists of values, BI reports, and company news, which the server calls "Lumafact". */
export class CachedAnswers {
  constructor(private readonly database: MobileDatabase) {}

  addLOV = async (list: LOVDescrip): Promise<void> => {
    const row = { url_id: list.urlId, timestamp: Date.now(), data: list.dataAsString() };
    await this.database.execute('addLOV', ...replace('list_of_values', row));
  };

  /** Returns an empty descriptor if there is none. */
  getLOV = async (urlId: number): Promise<LOVDescrip> => {
    const sql = 'SELECT * FROM list_of_values WHERE url_id = ?';
    const { rows } = await this.database.execute('getLOV', sql, [urlId]);
    const list = new LOVDescrip();
    for (const row of rows) {
      // A list is returned however old it is. After `expireLists` it still has its data, but the
      // timestamp 0, so callers must look at the timestamp to see whether to fetch it again.
      readFields(list, row, { urlId: 'url_id', timestamp: 'timestamp' }).dataFromString(textOf(row.data));
    }
    return list;
  };

  addBiData = async (record: BIQueryRecord): Promise<void> => {
    // Storing a known query again replaces its data and time, but keeps the type and query text
    // from the first time. The type matters later, because it decides whether the answer expires.
    await this.database.execute(
      'addBiData',
      `INSERT INTO bi (query_id, data, query, type, timestamp) VALUES (?, ?, ?, ?, ?)
        ON CONFLICT (query_id) DO UPDATE SET data = excluded.data, timestamp = excluded.timestamp`,
      [String(record.queryId), record.dataAsString(), record.queryAsString(), record.type, Date.now()],
    );
  };

  /**
   * Returns the stored answer to the query, or a record without rows if there is none. Reports expire after a day,
   * catalogs never.
   */
  getBiData = async ({ queryId }: Pick<BIQueryRecord, 'queryId'>): Promise<BIQueryRecord> => {
    // A report stored 23 hours ago is found, one stored 25 hours ago isn't, and a catalog is found
    // at either age. Expired rows are only skipped here, not deleted.
    const { rows } = await this.database.execute(
      'getBiData',
      'SELECT * FROM bi WHERE query_id = ? AND (timestamp > ? OR type = ?)',
      [String(queryId), Date.now() - Constants.MS_IN_A_DAY, Constants.BI_TYPE_CATALOG],
    );
    const record = new BIQueryRecord();
    for (const row of rows) {
      // The id comes from the argument, because it was bound as a string and the row may not give
      // back the caller's type.
      readFields(record, row, { type: 'type', timestamp: 'timestamp' }).queryId = queryId;
      record.dataFromString(textOf(row.data));
      record.queryFromString(textOf(row.query));
    }
    return record;
  };

  addLumafact = async (record: EnrichmentSignalRecord): Promise<void> => {
    const row = { company_id: record.companyId, signal_data: record.signalDataAsString(), timestamp: Date.now() };
    await this.database.execute('addLumafact', ...replace('lumafact', row));
  };

  /** Returns an empty record if there is none. */
  getLumafact = async (companyId: string): Promise<EnrichmentSignalRecord> => {
    const sql = 'SELECT * FROM lumafact WHERE company_id = ?';
    const { rows } = await this.database.execute('getLumafact', sql, [companyId]);
    const record = new EnrichmentSignalRecord();
    for (const row of rows) {
      const fields = { companyId: 'company_id', timestamp: 'timestamp' };
      readFields(record, row, fields).signalDataFromString(textOf(row.signal_data));
    }
    return record;
  };
}
