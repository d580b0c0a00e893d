const isNonEmpty = (value: unknown): boolean =>
  (typeof value === 'string' || typeof value === 'object') && Object.keys(value ?? {}).length > 0;

function toText(value: unknown): string {
  if (value === undefined || value === null) return '';
  return typeof value === 'object' && !Array.isArray(value) ? JSON.stringify(value) : String(value);
}

const followCVSformat = (text: string): string => text.replaceAll('"', '""');

const toField = (value: unknown) => (isNonEmpty(value) ? `"${followCVSformat(toText(value))}"` : toText(value));

/** In the order in which they are exported. */
const columns = {
  CSV_COLUMN_SEQUENCE_NO: 'Sequence #',
  CSV_COLUMN_OBJECT_NAME: 'Object Name',
  CSV_COLUMN_PRIMARY_KEY: 'Primary Key',
  CSV_COLUMN_TRANSACTION_TYPE: 'Transaction Type',
  CSV_COLUMN_TRANSACTION_STATUS: 'Transaction Status',
  CSV_COLUMN_REQUEST_PAYLOAD: 'Request Payload',
  CSV_COLUMN_TIMESTAMP: 'Timestamp',
} as const;

const DEFAULT_SEPARATOR = ',';

/** A blank as separator means the default one. Missing values become empty texts. */
function write(values: readonly unknown[], separator: string): string {
  return `${values.map(toField).join(separator === ' ' ? DEFAULT_SEPARATOR : separator)}\n`;
}

/** Formats pending writes as comma-separated text, one line each. */
export const PendingTransactionCsvWriter = {
  ...columns,
  DEFAULT_SEPARATOR,
  getHeader: (): string => `${Object.values(columns).join(DEFAULT_SEPARATOR)}\n`,
  writeLine: (values: readonly unknown[]): string => write(values, DEFAULT_SEPARATOR),
  write,
  followCVSformat,
} as const;
