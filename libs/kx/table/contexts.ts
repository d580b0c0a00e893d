import type { TemplateEngine } from '../kernel/templateEngine.ts';

/** What every function that draws a part of the table is told. */
export interface DrawingContext {
  /** Of plain widgets: the function that creates and calls the table. */
  readonly component?: unknown;
  readonly componentElement?: HTMLElement;
  readonly datasource: unknown;
  readonly parentElement: HTMLElement;
  /** Of rows and their cells, together with the metadata of the row. */
  readonly status?: { readonly rowIndex: number; readonly rowKey: unknown };
  readonly mode?: 'edit' | 'navigation';
}

interface PlaceToDraw {
  readonly componentElement: HTMLElement | undefined;
  readonly parentElement: HTMLElement;
}

export interface RowContext extends PlaceToDraw {
  readonly rowContext: DrawingContext;
  readonly row: unknown;
  readonly data: unknown;
}

export interface CellContext extends PlaceToDraw {
  readonly cellContext: DrawingContext;
  readonly columnIndex: number;
  /** The value of the column's field. */
  readonly data: unknown;
  readonly row: unknown;
}

export interface HeaderContext extends PlaceToDraw {
  readonly headerContext: DrawingContext;
  readonly columnIndex: number;
  /** The column's text. */
  readonly data: string | null | undefined;
  /** Draws what the header has by itself, of columns that can be sorted. Called as a method of this context. */
  readonly columnHeaderSortableIconRenderer?: DefaultHeader;
  /** The same of all other columns. */
  readonly columnHeaderDefaultRenderer?: DefaultHeader;
}

/** The delegate fills the place of the text. */
export type DefaultHeader = (this: HeaderContext, ignored?: unknown, delegate?: (text: HTMLElement) => void) => void;

export interface FooterContext extends PlaceToDraw {
  readonly footerContext: DrawingContext;
  readonly columnIndex: number;
}

export type Templates = TemplateEngine;
