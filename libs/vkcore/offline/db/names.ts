const usableName = /^[\p{L}_$][\p{L}\p{N}_$.-]*$/u;

/** Whether a downloaded name can be used as a column name and in a JSON path. */
export const isUsableName = (name: string): boolean => usableName.test(name);

/** Quotes a name for use in a statement, so that even keywords such as "Order" work. */
export function quoteName(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

const indexSuffix = '_indices';

/** Name of the table with the indexed values of a resource's records. */
export function indexTableOf(resource: string): string {
  return resource + indexSuffix;
}

export function resourceOf(indexTable: string): string {
  return indexTable.slice(0, -indexSuffix.length);
}
