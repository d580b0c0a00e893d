import type { BaseEvent } from '../input/baseEvent.ts';
import type { Displayable } from '../scene/displayable.ts';

/** A key as its data provider knows it: any value, compared by value. Only undefined means that there is none. */
export type Id = unknown;

/** What a component tells its widget, or those that hold it. */
export type ComponentEvent =
  | { readonly type: 'ready' | 'notready' | 'plxRender' }
  | { readonly type: 'selection'; readonly selection: readonly Id[] }
  | {
      readonly type: 'optionChange';
      readonly key: string;
      readonly value: unknown;
      readonly optionMetadata?: object | undefined;
    }
  | {
      readonly type: 'categoryHide' | 'categoryShow';
      readonly category: string;
      readonly hiddenCategories: readonly string[];
    }
  | {
      readonly type: 'categoryHighlight';
      readonly _highlightType: 'over' | 'out';
      readonly categories: readonly string[];
    }
  | { readonly type: 'touchHoldRelease'; readonly nativeEvent: TouchEvent };

/** What a shape stands for, a bar or an entry of a legend. An operation is missing where it can't do that. */
export interface Peer {
  getId?(): Id;
  isSelectable?(): boolean;
  isSelected?(): boolean;
  /** `isInitial` when the selection comes with the data, so that nothing is animated. */
  setSelected?(isSelected: boolean, isInitial?: boolean): void;
  showHoverEffect?(): void;
  hideHoverEffect?(): void;
  highlight?(isDimmed: boolean, alpha: number): void;
  getDatatip?(target?: Displayable, x?: number, y?: number): string | Element | readonly Element[] | undefined;
  /** Where an arrow key leads from here. */
  getNextNavigable?(event: BaseEvent): Peer | undefined;
  getDisplayables?(): readonly Displayable[];
  getCategories?(): readonly string[];
  getAriaLabel?(): string;
}

/** What the widget around a component reads and writes among its options. Components add their own. */
export interface BaseOptions {
  selection?: readonly Id[];
  hiddenCategories?: readonly string[];
  highlightedCategories?: readonly string[];
  trackResize?: 'on' | 'off';
  translations?: Readonly<Record<string, string>>;
  _resources?: Readonly<Record<string, unknown>>;
  _width?: number | null;
  _height?: number | null;
  _locale?: string;
  _widgetConstructor?: (element: Element) => unknown;
}
