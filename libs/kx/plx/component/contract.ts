import type { DataAnimationHandler } from '../anim/dataAnimationHandler.ts';
import type { Point } from '../geom/point.ts';
import type { Rectangle } from '../geom/rectangle.ts';
import type { BaseEvent } from '../input/baseEvent.ts';
import type { EventFactory } from '../input/eventFactory.ts';
import type { TooltipContent } from '../overlay/htmlTooltipManager.ts';
import type { Container } from '../scene/container.ts';
import type { Displayable } from '../scene/displayable.ts';

/** A key as its data provider knows it: any value, compared by value. Only undefined means that there is none. */
export type Id = unknown;

type Made = Omit<typeof EventFactory, 'newEvent'>;

/** What a component tells its widget, or those that hold it. `EventFactory` makes these records. */
export type ComponentEvent = ReturnType<Made[keyof Made]> | { readonly type: 'notready' };

/** What a shape stands for, a bar or an entry of a legend. An operation is missing where it can't do that. */
export interface Peer {
  getId?(): Id;
  getCategories?(): readonly string[];
  getDisplayable?(): Displayable | undefined;
  getDisplayables?(): readonly Displayable[];

  isSelectable?(): boolean;
  isSelected?(): boolean;
  /** `isInitial` when the selection comes with the data, so that nothing is animated. */
  setSelected?(isSelected: boolean, isInitial?: boolean): void;
  /** Whether a click on it leaves the selection as it is. */
  isUnrelatedToSelection?(): boolean;
  /** A click on such an item waits for a second one. */
  isDoubleClickable?(): boolean;

  showHoverEffect?(): void;
  hideHoverEffect?(): void;
  highlight?(isDimmed: boolean, alpha: number): void;

  /** Comes at once, in a frame of the item's colour. The place is that of the pointer on the stage, where there is one. */
  getDatatip?(target?: Displayable, x?: number, y?: number): TooltipContent | undefined;
  /** Comes after a while, and only where there is no datatip. */
  getTooltip?(target?: Displayable, x?: number, y?: number): TooltipContent | undefined;
  getDatatipColor?(): string | undefined;

  /** Where a key leads from here. Only items that have this can have the keyboard. A click asks it as well. */
  getNextNavigable?(event: BaseEvent): Peer | undefined;
  /** Where the item lies in the space of that node, for the keys that lead to the nearest one. */
  getKeyboardBoundingBox?(space?: Displayable): Rectangle;
  /** Where the keyboard shows its tooltip, on the stage. By default in the middle of the item. */
  getKeyboardTooltipLocation?(): Point;
  getTargetElem?(): Element | undefined;
  showKeyboardFocusEffect?(): void;
  hideKeyboardFocusEffect?(): void;
  isShowingKeyboardFocusEffect?(): boolean;
  getAriaLabel?(): string | undefined;

  // How an item shows that it comes, changes and goes with the data. It adds its effects to the handler.
  animateInsert?(handler: DataAnimationHandler): void;
  animateUpdate?(handler: DataAnimationHandler, old: Peer): void;
  /** The container holds what is drawn of the item until it has gone. */
  animateDelete?(handler: DataAnimationHandler, container: Container): void;

  /** False for an item that stays where it is. */
  isDragAvailable?(): boolean;
  /** What is seen under the pointer while the item is dragged. */
  getDragFeedback?(): Displayable | readonly Displayable[] | undefined;
}

/** What an application wants to hear of a drag of the component's items. A drag start that it prevents doesn't come about. */
export interface DragOptions {
  readonly dataTypes?: string | readonly string[];
  readonly dragStart?: (event: DragEvent, context: Readonly<Record<string, unknown>>) => void;
  readonly drag?: (event: DragEvent) => void;
  readonly dragEnd?: (event: DragEvent) => void;
}

type DropCallback = (event: DragEvent, context: unknown) => unknown;

/** Accepted is what carries one of the data types, or what a callback accepts by `preventDefault`. */
export interface DropOptions {
  readonly dataTypes?: string | readonly string[];
  readonly dragEnter?: DropCallback;
  readonly dragOver?: DropCallback;
  readonly dragLeave?: DropCallback;
  readonly drop?: DropCallback;
}

/** What the widget around a component reads and writes among its options. Components add their own. */
export interface BaseOptions {
  selection?: readonly Id[];
  hiddenCategories?: readonly string[];
  highlightedCategories?: readonly string[];
  trackResize?: 'on' | 'off';
  animationOnDisplay?: string;
  animationOnDataChange?: string;
  /** In milliseconds, or as a style sheet has it. Without any duration nothing is animated. */
  animationDuration?: number | string;
  styleDefaults?: { animationDuration?: number | string };
  translations?: Readonly<Record<string, string>>;
  /** By what is dragged, and by where it is dropped. */
  dnd?: {
    readonly drag?: Readonly<Record<string, DragOptions>>;
    readonly drop?: Readonly<Record<string, DropOptions>>;
  };
  _resources?: Readonly<Record<string, unknown>>;
  _width?: number | null;
  _height?: number | null;
  _locale?: string;
  _widgetConstructor?: (element: Element) => unknown;
}

/** What an event manager asks its component. */
export interface ManagedComponent extends Displayable {
  getOptions(): BaseOptions;
  /** Whether the application has a menu for it. */
  hasContextMenu?(): boolean;
}

/** Callers take a source of the kind that their own components are. */
export type EventCallback = { of(event: ComponentEvent, source?: Displayable): void }['of'];
