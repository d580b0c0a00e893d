import { Constants } from '../../constants/index.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { replace } from '../db/statements.ts';
import { numberOf, textOf } from '../db/values.ts';
import { BIQueryRecord } from '../descriptors/biQueryRecord.ts';
import { EnrichmentSignalRecord } from '../descriptors/enrichmentSignalRecord.ts';
import { LOVDescrip } from '../descriptors/lovDescrip.ts';

const dayInMs = 24 * 60 * 60 * 1000;

/** Stores complete answers: lists of values, BI reports, and company news, which the server calls "Lumafact". */
export class CachedAnswers {
  constructor(private readonly database: MobileDatabase) {}

  addLOV = async (list: LOVDescrip): Promise<void> => {
    const row = { url_id: list.urlId, timestamp: Date.now(), data: list.dataAsString() };
    await this.database.execute('addLOV', ...replace('list_of_values', row));
  };

  /** Returns an empty descriptor if there is none. */
  getLOV = async (urlId: number): Promise<LOVDescrip> => {
    const sql = 'SELECT timestamp, data FROM list_of_values WHERE url_id = ?';
    const { rows } = await this.database.execute('getLOV', sql, [urlId]);
    const list = new LOVDescrip();
    const [row] = rows;
    if (!row) return list;
    list.urlId = urlId;
    list.timestamp = numberOf(row.timestamp) ?? 0;
    list.dataFromString(textOf(row.data));
    return list;
  };

  addBiData = async (record: BIQueryRecord): Promise<void> => {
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
    const { rows } = await this.database.execute(
      'getBiData',
      'SELECT * FROM bi WHERE query_id = ? AND (timestamp > ? OR type = ?)',
      [String(queryId), Date.now() - dayInMs, Constants.BI_TYPE_CATALOG],
    );
    const record = new BIQueryRecord();
    const [row] = rows;
    if (!row) return record;
    record.queryId = queryId;
    record.type = textOf(row.type) ?? '';
    record.timestamp = numberOf(row.timestamp) ?? 0;
    record.dataFromString(textOf(row.data));
    record.queryFromString(textOf(row.query));
    return record;
  };

  addLumafact = async (record: EnrichmentSignalRecord): Promise<void> => {
    const row = { company_id: record.companyId, signal_data: record.signalDataAsString(), timestamp: Date.now() };
    await this.database.execute('addLumafact', ...replace('lumafact', row));
  };

  /** Returns an empty record if there is none. */
  getLumafact = async (companyId: string): Promise<EnrichmentSignalRecord> => {
    const sql = 'SELECT signal_data, timestamp FROM lumafact WHERE company_id = ?';
    const { rows } = await this.database.execute('getLumafact', sql, [companyId]);
    const record = new EnrichmentSignalRecord();
    const [row] = rows;
    if (!row) return record;
    record.companyId = companyId;
    record.timestamp = numberOf(row.timestamp) ?? 0;
    record.signalDataFromString(textOf(row.signal_data));
    return record;
  };
}
