/** One or more types of drag data. */
export type DataTypes = string | readonly string[] | null | undefined;

function toDataTypes(types: DataTypes): readonly string[] {
  if (!types) return [];
  return typeof types === 'string' ? [types] : types;
}

/** Whether a drag contains data of one of the types. Browsers convert types to lowercase. */
export function hasDataType(data: Pick<DataTransfer, 'types'> | null, types: DataTypes): boolean {
  return toDataTypes(types).some((type) => data?.types.includes(type.toLowerCase()));
}

/** Writes rows into a drag as a JSON array. Rows that are elements become HTML. */
export function writeRows(data: DataTransfer, types: DataTypes, rows: readonly unknown[]): void {
  const text = JSON.stringify(rows.map((row) => (row instanceof Element ? row.outerHTML : row)));
  for (const type of toDataTypes(types)) data.setData(type, text);
}
