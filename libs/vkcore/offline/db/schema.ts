import type { SqlTransaction } from 'platform';
import { textOf } from './values.ts';

interface Table {
  /**
   * Type and constraints of each column, by name. New columns are also added to existing tables: they can't be a key or
   * UNIQUE, and need a constant default if they are NOT NULL.
   */
  readonly columns: Readonly<Record<string, string>>;
  readonly constraints?: readonly string[];
  /** By name: the rest of the statement after the table's name. */
  readonly indexes?: Readonly<Record<string, string>>;
}

/**
 * The tables of "Mobile.db", except the index tables, which depend on the application definition. Times are
 * milliseconds since 1970, structured values are JSON, flags are "y" and "n".
 *
 * AUTOINCREMENT is for ids that are also stored elsewhere: it never assigns an id twice, even after its row was
 * deleted.
 */
export const tables = {
  /** Cached records, including those of child collections. */
  object: {
    columns: {
      /** Part of the record's local key, until the server assigns its own. */
      obj_id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
      /** A resource name, or "resource.collection" for a record of a child collection. */
      obj_type: 'TEXT NOT NULL',
      pri_key: 'TEXT NOT NULL',
      parent_key: 'TEXT',
      timestamp: 'INTEGER',
      data: 'TEXT',
      etag: 'TEXT',
      has_canonical: 'TEXT',
      transient_data: 'TEXT',
      is_favourite: 'TEXT',
      /** "y" while the device knows the record only from lists and searches. */
      is_only_listed: 'TEXT',
      /** "y" while a local delete is pending. */
      is_deleted: 'TEXT',
      elastic_data: 'TEXT',
    },
    constraints: ['UNIQUE (obj_type, pri_key)'],
    indexes: {
      object_parent: '(parent_key) WHERE parent_key IS NOT NULL',
      object_favourite: "(obj_type) WHERE is_favourite = 'y'",
    },
  },
  /** How often and when each record was opened. */
  object_access: {
    columns: {
      obj_type: 'TEXT',
      pri_key: 'TEXT',
      count: 'INTEGER DEFAULT 0',
      last_accessed: 'INTEGER DEFAULT 0',
      obj_id: 'INTEGER PRIMARY KEY',
    },
    indexes: { object_access_key: '(obj_type, pri_key)', object_access_time: '(last_accessed)' },
  },
  /** Requests with cached answers. */
  url: {
    columns: {
      url_id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
      url: 'TEXT NOT NULL UNIQUE',
      /** 0 until the answer is stored. */
      timestamp: 'INTEGER',
      has_more: 'INTEGER',
      aggregations: 'TEXT',
      obj_type: 'TEXT',
    },
  },
  /** The records of each answer, in order. If an answer has several types, each may count from 1. */
  record: {
    columns: { url_id: 'INTEGER NOT NULL', seq_no: 'INTEGER NOT NULL', pri_key: 'TEXT', obj_type: 'TEXT' },
    indexes: { record_url: '(url_id, seq_no)', record_key: '(obj_type, pri_key)' },
  },
  /** How the records of a GraphQL answer were nested. */
  url_nesting: { columns: { url_id: 'INTEGER PRIMARY KEY', data: 'TEXT' } },
  /** Records that reads leave out. */
  deleted_records: { columns: { pri_key: 'TEXT', obj_type: 'TEXT' }, constraints: ['PRIMARY KEY (pri_key, obj_type)'] },
  locations: { columns: { pri_key: 'TEXT', obj_type: 'TEXT' }, indexes: { locations_key: '(obj_type, pri_key)' } },
  list_of_values: { columns: { url_id: 'INTEGER PRIMARY KEY', timestamp: 'INTEGER', data: 'TEXT' } },
  preferences: { columns: { key: 'TEXT PRIMARY KEY', value: 'TEXT' } },
  /** Input that the user hadn't saved when the app went to the background. */
  draft: { columns: { key: 'TEXT PRIMARY KEY', data: 'TEXT' } },
  keywords_store: {
    columns: { field_type: 'TEXT', field_value: 'TEXT', count: 'INTEGER' },
    constraints: ['PRIMARY KEY (field_type, field_value)'],
  },
  local_key_map: {
    columns: { local_key: 'TEXT PRIMARY KEY', remote_key: 'TEXT', timestamp: 'INTEGER' },
    // Only for keys of records: the local key of a child item contains its record's key before a "/".
    indexes: { local_key_map_record: "(timestamp) WHERE instr(local_key, '/') = 0" },
  },
  /** Writes that the server hasn't received yet. */
  pending_transaction_q: {
    columns: {
      seq_no: 'INTEGER PRIMARY KEY AUTOINCREMENT',
      obj_id: 'INTEGER',
      original_data: 'TEXT',
      original_etag: 'TEXT',
      /** States of the record that the user knew, as a list. NULL for writes of earlier releases. */
      base_data: 'TEXT',
      /** Labels of the changed fields that the user could edit, by name. NULL for writes of earlier releases. */
      editable_fields: 'TEXT',
      /** Whether the server has received the write. NULL for writes of earlier releases. */
      delivery: 'TEXT',
      modified_data: 'TEXT',
      conflict_data: 'TEXT',
      type: 'TEXT',
      timestamp: 'INTEGER',
      obj_type: 'TEXT',
      pri_key: 'TEXT',
      transaction_status: 'TEXT',
      shaped_type_name: 'TEXT',
      try_count: 'INTEGER DEFAULT 0',
      exception: 'TEXT',
      refused_status: 'INTEGER',
      group_number: 'INTEGER DEFAULT 0',
    },
    indexes: { pending_transaction_q_object: '(obj_id)' },
  },
  /** Writes that were pending when their user signed out, with the rows they need, encrypted with that user's key. */
  parked_rows: { columns: { parcel_id: 'INTEGER PRIMARY KEY', owner: 'TEXT NOT NULL', sealed: 'TEXT NOT NULL' } },
  transaction_log: {
    columns: {
      log_id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
      obj_type: 'TEXT',
      pri_key: 'TEXT',
      timestamp: 'INTEGER',
      client_edits: 'TEXT',
      conflict_data: 'TEXT',
      transaction_resolution: 'TEXT',
      transaction_type: 'TEXT',
      transaction_count: 'INTEGER',
      exception: 'TEXT',
      execution_time: 'INTEGER',
    },
  },
  notifications: {
    columns: {
      seq_no: 'INTEGER PRIMARY KEY AUTOINCREMENT',
      entity_id: 'TEXT',
      timestamp: 'INTEGER',
      notif_type: 'TEXT',
      pri_key: 'TEXT',
      obj_type: 'TEXT',
      header: 'TEXT',
      message: 'TEXT',
    },
  },
  calendar_sync: {
    columns: {
      calendar_id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
      device_id: 'TEXT UNIQUE',
      device_last_modified: 'INTEGER',
      server_last_modified: 'TEXT',
      data: 'TEXT',
      upsync_state: 'TEXT',
      downsync_state: 'TEXT',
      obj_id: 'INTEGER',
    },
  },
  attachment: {
    columns: {
      url_id: 'INTEGER',
      timestamp: 'INTEGER',
      document_id: 'TEXT NOT NULL',
      type: 'TEXT',
      resource: "TEXT NOT NULL DEFAULT ''",
      file_path: 'TEXT',
      file_content_type: 'TEXT',
      file_name: 'TEXT',
      title: 'TEXT',
    },
    constraints: ['PRIMARY KEY (document_id, resource)'],
  },
  action_access: {
    columns: { action_id: 'TEXT PRIMARY KEY', count: 'INTEGER DEFAULT 0', last_accessed: 'INTEGER DEFAULT 0' },
  },
  bi: { columns: { query_id: 'TEXT PRIMARY KEY', data: 'TEXT', query: 'TEXT', type: 'TEXT', timestamp: 'INTEGER' } },
  lumafact: { columns: { company_id: 'TEXT PRIMARY KEY', signal_data: 'TEXT', timestamp: 'INTEGER' } },
} as const satisfies Readonly<Record<string, Table>>;

export type TableName = keyof typeof tables;

export type ColumnOf<Name extends TableName> = keyof (typeof tables)[Name]['columns'] & string;

/** Creates missing tables, columns and indexes. Returns true if the database had no tables. */
export async function prepareTables(
  tx: SqlTransaction,
  expectedTables: Readonly<Record<string, Table>> = tables,
): Promise<boolean> {
  const tableEntries = Object.entries(expectedTables);
  const [{ rows: columnRows }] = await Promise.all([
    // Must run before the tables are created.
    tx.execute(`SELECT of.name || '.' || found.name AS place FROM sqlite_schema AS of, pragma_table_info(of.name) AS found
      WHERE of.type = 'table'`),
    ...tableEntries.map(([table, { columns, constraints = [] }]) => {
      const parts = [...Object.entries(columns).map((column) => column.join(' ')), ...constraints];
      return tx.execute(`CREATE TABLE IF NOT EXISTS ${table} (${parts.join(', ')})`);
    }),
  ]);
  const existingColumns = new Set(columnRows.map(({ place }) => textOf(place)));
  const knownTables = new Set([...existingColumns].map((place) => place?.split('.')[0]));
  const additions = tableEntries.flatMap(([table, { columns }]) =>
    Object.entries(columns).flatMap(([column, type]) =>
      knownTables.has(table) && !existingColumns.has(`${table}.${column}`)
        ? `ALTER TABLE ${table} ADD COLUMN ${column} ${type}`
        : [],
    ),
  );
  const indexes = tableEntries.flatMap(([table, { indexes = {} }]) =>
    Object.entries(indexes).map(
      ([index, definition]) => `CREATE INDEX IF NOT EXISTS ${index} ON ${table} ${definition}`,
    ),
  );
  await Promise.all([...additions, ...indexes].map((sql) => tx.execute(sql)));
  return columnRows.length === 0;
}
