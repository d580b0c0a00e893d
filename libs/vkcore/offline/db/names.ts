const usable = /^[\p{L}_$][\p{L}\p{N}_$.-]*$/u;

/** Whether a name that was downloaded can be a column's, and a step of a JSON path. */
export function isUsableName(name: string): boolean {
  return usable.test(name);
}

/** Any name as part of a statement, also one like "Order" that means something there. */
export function quoteName(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

const indexSuffix = '_indices';

/** The table that holds what the records of a resource are found by. */
export function indexTableOf(resource: string): string {
  return resource + indexSuffix;
}

export function resourceOf(indexTable: string): string {
  return indexTable.slice(0, -indexSuffix.length);
}
