/** Types for the part of the library that the measurements use. The library has none. */
declare module 'tabulator-tables' {
  export class TabulatorFull {
    constructor(place: HTMLElement, options: object);
    on(event: 'tableBuilt', listener: () => void): void;
    setSort(field: string, direction: 'asc' | 'desc'): void;
    redraw(): void;
    updateData(rows: readonly object[]): Promise<void>;
  }
}
