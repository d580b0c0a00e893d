import type { TemplateEngine } from '../kernel/templateEngine.ts';

/** Context that's passed to every function that renders a part of the table. */
export interface DrawingContext {
  /** Only for plain widgets: the function that creates the table and calls its methods. */
  readonly component?: unknown;
  readonly componentElement?: HTMLElement;
  readonly datasource: unknown;
  readonly parentElement: HTMLElement;
  /** Only set for rows and their cells. Their contexts also contain the row's metadata. */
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
  /** Value of the column's field. */
  readonly data: unknown;
  readonly row: unknown;
}

export interface HeaderContext extends PlaceToDraw {
  readonly headerContext: DrawingContext;
  readonly columnIndex: number;
  /** Header text of the column. */
  readonly data: string | null | undefined;
  /** Renders the default header of a sortable column. Must be called as a method of this context. */
  readonly columnHeaderSortableIconRenderer?: DefaultHeader;
  /** Renders the default header of any other column. Must also be called as a method. */
  readonly columnHeaderDefaultRenderer?: DefaultHeader;
}

/** `delegate` fills the element for the header text. */
export type DefaultHeader = (this: HeaderContext, ignored?: unknown, delegate?: (text: HTMLElement) => void) => void;

export interface FooterContext extends PlaceToDraw {
  readonly footerContext: DrawingContext;
  readonly columnIndex: number;
}

export type Templates = TemplateEngine;
