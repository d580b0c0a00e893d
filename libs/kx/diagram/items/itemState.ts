import type { Id } from '../../plx/component/contract.ts';
import type { PathCommands } from '../../plx/geom/pathCommands.ts';

/** What a renderer of the application can show of a node or link. */
export interface ItemState {
  readonly hovered: boolean;
  readonly selected: boolean;
  readonly focused: boolean;
  /** Whether the user is at the controls inside. */
  readonly inActionableMode: boolean;
  /** Of nodes alone, like the next one. */
  readonly zoom?: number;
  readonly expanded?: boolean;
}

/** Before anything was drawn. */
export const NO_STATE: ItemState = { hovered: false, selected: false, focused: false, inActionableMode: false };

/** What the item stands for. Renderers, descriptions and drags get it. */
export interface DataContext extends Readonly<Record<string, unknown>> {
  readonly id: Id;
  readonly type: 'node' | 'link' | 'promotedLink';
  readonly label: string | undefined;
  readonly data: unknown;
}

/** The child nodes of an open container, to be put into its content. */
export interface ContainerContent {
  readonly element: SVGElement;
  readonly w: number;
  readonly h: number;
}

/** What an item hands over to be drawn by the application. */
export interface ContentRequest {
  readonly type: DataContext['type'];
  readonly parentElement: Element;
  /** What was drawn the last time. */
  readonly rootElement: unknown;
  readonly content: ContainerContent | undefined;
  readonly dataContext: DataContext;
  readonly state: ItemState;
  readonly previousState: ItemState;
  readonly points?: PathCommands | undefined;
}

export type ContextHandler = (request: ContentRequest) => Readonly<Record<string, unknown>>;

export type ItemRenderer = (context: Readonly<Record<string, unknown>>) => unknown;

/** How the application draws its nodes or links, for each change of their state. */
export interface ItemRenderers {
  readonly renderer?: ItemRenderer | null;
  readonly hoverRenderer?: ItemRenderer | null;
  readonly selectionRenderer?: ItemRenderer | null;
  readonly focusRenderer?: ItemRenderer | null;
  readonly zoomRenderer?: ItemRenderer | null;
}
