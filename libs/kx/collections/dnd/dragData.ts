/** Types of drag data as pages give them: one, or a list. */
export type DataTypes = string | readonly string[] | null | undefined;

function toDataTypes(types: DataTypes): readonly string[] {
  if (!types) return [];
  return typeof types === 'string' ? [types] : types;
}

/** Whether a drag carries data of one of the types. Browsers write them in small letters. */
export function hasDataType(data: Pick<DataTransfer, 'types'> | null, types: DataTypes): boolean {
  return toDataTypes(types).some((type) => data?.types.includes(type.toLowerCase()));
}

/** Has a drag carry some rows: as JSON, or as the markup that they are made of. */
export function writeRows(data: DataTransfer, types: DataTypes, rows: readonly unknown[]): void {
  const text = JSON.stringify(rows.map((row) => (row instanceof Element ? row.outerHTML : row)));
  for (const type of toDataTypes(types)) data.setData(type, text);
}
