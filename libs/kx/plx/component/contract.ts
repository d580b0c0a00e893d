import type { DataAnimationHandler } from '../anim/dataAnimationHandler.ts';
import type { Point } from '../geom/point.ts';
import type { Rectangle } from '../geom/rectangle.ts';
import type { BaseEvent } from '../input/baseEvent.ts';
import type { EventFactory } from '../input/eventFactory.ts';
import type { TooltipContent } from '../overlay/htmlTooltipManager.ts';
import type { Container } from '../scene/container.ts';
import type { Displayable } from '../scene/displayable.ts';

/** Key from a data provider: any value, compared by value. Only undefined means that there is none. */
export type Id = unknown;

type EventCreators = Omit<typeof EventFactory, 'newEvent'>;

/**
 * Event that a component sends to its widget, or to the component that contains it. `EventFactory` creates these
 * records.
 */
export type ComponentEvent = ReturnType<EventCreators[keyof EventCreators]> | { readonly type: 'notready' };

/** Object that a shape represents, such as a bar or a legend entry. Operations that it doesn't support are missing. */
export interface Peer {
  getId?(): Id;
  getCategories?(): readonly string[];
  getDisplayable?(): Displayable | undefined;
  getDisplayables?(): readonly Displayable[];

  isSelectable?(): boolean;
  isSelected?(): boolean;
  /** `isInitial` is true if the selection comes with the data, and must not be animated. */
  setSelected?(isSelected: boolean, isInitial?: boolean): void;
  /** Whether clicks on it leave the selection unchanged. */
  isUnrelatedToSelection?(): boolean;
  /** Whether a click waits for a possible second one. */
  isDoubleClickable?(): boolean;

  showHoverEffect?(): void;
  hideHoverEffect?(): void;
  highlight?(isDimmed: boolean, alpha: number): void;

  /**
   * Shown immediately, with the item's color as its border color. `x` and `y` are the pointer's position on the stage,
   * if there is a pointer.
   */
  getDatatip?(target?: Displayable, x?: number, y?: number): TooltipContent | undefined;
  /** Shown after a delay, and only if there is no datatip. */
  getTooltip?(target?: Displayable, x?: number, y?: number): TooltipContent | undefined;
  getDatatipColor?(): string | undefined;

  /**
   * Returns the item that gets the keyboard focus after a key or a click. Only items with this method can have the
   * focus.
   */
  getNextNavigable?(event: BaseEvent): Peer | undefined;
  /** Returns the item's bounds in the coordinates of `space`, for arrow keys that move to the nearest item. */
  getKeyboardBoundingBox?(space?: Displayable): Rectangle;
  /** Returns the position of the tooltip for keyboard users, on the stage. By default, it's the center of the item. */
  getKeyboardTooltipLocation?(): Point;
  getTargetElem?(): Element | undefined;
  showKeyboardFocusEffect?(): void;
  hideKeyboardFocusEffect?(): void;
  isShowingKeyboardFocusEffect?(): boolean;
  getAriaLabel?(): string | undefined;

  // Animate the item when it is added, changed or removed with the data. Implementations add their effects to the
  // handler.
  animateInsert?(handler: DataAnimationHandler): void;
  animateUpdate?(handler: DataAnimationHandler, old: Peer): void;
  /** `container` contains the drawing of the item until the animation ends. */
  animateDelete?(handler: DataAnimationHandler, container: Container): void;

  /** False if the item can't be dragged. */
  isDragAvailable?(): boolean;
  /** Returns the image to show under the pointer while the item is dragged. */
  getDragFeedback?(): Displayable | readonly Displayable[] | undefined;
}

/** Callbacks for dragging the component's items. If `dragStart` calls `preventDefault`, the drag doesn't start. */
export interface DragOptions {
  readonly dataTypes?: string | readonly string[];
  readonly dragStart?: (event: DragEvent, context: Readonly<Record<string, unknown>>) => void;
  readonly drag?: (event: DragEvent) => void;
  readonly dragEnd?: (event: DragEvent) => void;
}

type DropCallback = (event: DragEvent, context: unknown) => unknown;

/** Accepts drags that contain one of the data types, or for which a callback calls `preventDefault`. */
export interface DropOptions {
  readonly dataTypes?: string | readonly string[];
  readonly dragEnter?: DropCallback;
  readonly dragOver?: DropCallback;
  readonly dragLeave?: DropCallback;
  readonly drop?: DropCallback;
}

/** Options that a component shares with its widget. Components add their own. */
export interface BaseOptions {
  selection?: readonly Id[];
  hiddenCategories?: readonly string[];
  highlightedCategories?: readonly string[];
  trackResize?: 'on' | 'off';
  animationOnDisplay?: string;
  animationOnDataChange?: string;
  /** In milliseconds, or as a CSS time. Without a duration, nothing is animated. */
  animationDuration?: number | string;
  styleDefaults?: { animationDuration?: number | string };
  translations?: Readonly<Record<string, string>>;
  /** Drag options by the type of the dragged items, and drop options by drop target. */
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

/** Methods of a component that its event manager calls. */
export interface ManagedComponent extends Displayable {
  getOptions(): BaseOptions;
  /** Whether the application has defined a context menu for it. */
  hasContextMenu?(): boolean;
}

/** Method syntax lets callers declare `source` with the specific type of their own components. */
export type EventCallback = { of(event: ComponentEvent, source?: Displayable): void }['of'];
