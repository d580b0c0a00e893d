import type { Id } from '../../plx/component/contract.ts';
import type { PathCommands } from '../../plx/geom/pathCommands.ts';

/** State of a node or link, as it's passed to the application's renderers. */
export interface ItemState {
  readonly hovered: boolean;
  readonly selected: boolean;
  readonly focused: boolean;
  /** Whether the user has moved the focus into the controls inside the item. */
  readonly inActionableMode: boolean;
  /** `zoom` and `expanded` are only set for nodes. */
  readonly zoom?: number;
  readonly expanded?: boolean;
}

/** State before the first drawing. */
export const NO_STATE: ItemState = { hovered: false, selected: false, focused: false, inActionableMode: false };

/** The item's id and data, for renderers, descriptions and drags. */
export interface DataContext extends Readonly<Record<string, unknown>> {
  readonly id: Id;
  readonly type: 'node' | 'link' | 'promotedLink';
  readonly label: string | undefined;
  readonly data: unknown;
}

/** Child nodes of an open container. The application inserts them into its drawing. */
export interface ContainerContent {
  readonly element: SVGElement;
  readonly w: number;
  readonly h: number;
}

/** Request to the application to draw an item. */
export interface ContentRequest {
  readonly type: DataContext['type'];
  readonly parentElement: Element;
  /** Result of the previous drawing. */
  readonly rootElement: unknown;
  readonly content: ContainerContent | undefined;
  readonly dataContext: DataContext;
  readonly state: ItemState;
  readonly previousState: ItemState;
  readonly points?: PathCommands | undefined;
}

export type ContextHandler = (request: ContentRequest) => Readonly<Record<string, unknown>>;

export type ItemRenderer = (context: Readonly<Record<string, unknown>>) => unknown;

/** The application's renderers for nodes or links, one for each kind of state change. */
export interface ItemRenderers {
  readonly renderer?: ItemRenderer | null;
  readonly hoverRenderer?: ItemRenderer | null;
  readonly selectionRenderer?: ItemRenderer | null;
  readonly focusRenderer?: ItemRenderer | null;
  readonly zoomRenderer?: ItemRenderer | null;
}
