/** What a renderer of the application can show of an item. */
export interface ItemState {
  readonly hovered: boolean;
  readonly selected: boolean;
  readonly focused: boolean;
}

/** What an item hands over to be drawn by the application. */
export interface ContentRequest {
  readonly parentElement: Element;
  /** What was drawn the last time. */
  readonly rootElement: unknown;
  readonly data: Readonly<Record<string, unknown>>;
  readonly itemData: unknown;
  readonly state: ItemState;
  readonly previousState: ItemState | null;
}

type Context = Readonly<Record<string, unknown>>;

export type ItemRenderer = (context: Context) => unknown;
export type ItemContextHandler = (request: ContentRequest) => Context;
