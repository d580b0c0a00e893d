/** Links such as "url(#Gr0)" are looked up in the whole page, so that all drawings on it count together. */
class IdCounter {
  #next = 0;

  next(prefix: string): string {
    return `${prefix}${this.#next++}`;
  }

  reset(): void {
    this.#next = 0;
  }
}

export const uniqueIds = {
  shared: new IdCounter(),
  filter: new IdCounter(),
  clipPath: new IdCounter(),
  mask: new IdCounter(),
  use: new IdCounter(),
} as const;

/** For pictures that are compared with earlier ones. Drawings that are on the page at that moment would get their ids twice. */
export function resetUniqueIds(): void {
  for (const counter of Object.values(uniqueIds)) counter.reset();
}
