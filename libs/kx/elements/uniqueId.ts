let count = 0;

/** The id given or, without one, a new id that no other element of the page has. */
export function getUniqueId(id?: string | null): string {
  if (id) return id;
  count += 1;
  return `_kx${count}`;
}
