let count = 0;

/** Returns the given id, or a new one that is unique in the page. */
export function getUniqueId(id?: string | null): string {
  if (id) return id;
  count += 1;
  return `_kx${count}`;
}
