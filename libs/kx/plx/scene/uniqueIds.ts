/** Shared by all drawings, since the browser looks up links such as "url(#Gr0)" in the whole page. */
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

/** For tests that compare drawings with earlier ones. Drawings that are still on the page would get duplicate ids. */
export function resetUniqueIds(): void {
  for (const counter of Object.values(uniqueIds)) counter.reset();
}
