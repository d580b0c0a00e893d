/** State of an item, as renderers of the application get it. */
export interface ItemState {
  readonly hovered: boolean;
  readonly selected: boolean;
  readonly focused: boolean;
}

/** Request to the application to draw an item. */
export interface ContentRequest {
  readonly parentElement: Element;
  /** Result of the previous drawing. */
  readonly rootElement: unknown;
  readonly data: Readonly<Record<string, unknown>>;
  readonly itemData: unknown;
  readonly state: ItemState;
  readonly previousState: ItemState | null;
}

type Context = Readonly<Record<string, unknown>>;

export type ItemRenderer = (context: Context) => unknown;
export type ItemContextHandler = (request: ContentRequest) => Context;
