import type { DataProvider } from '../../providers/contract.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { Automation } from '../component/automation.ts';
import type { Id } from '../component/contract.ts';
import type { Displayable } from '../scene/displayable.ts';

/** What a widget draws: a `BaseComponent` of the toolkit, whose options only the two of them know. */
export interface PlxComponent extends Displayable {
  /** Without options it draws those that it has, at the new size. */
  render(options?: object, width?: number, height?: number): void;
  highlight(categories: readonly string[]): void;
  select(selection: readonly Id[]): void;
  positionDataCursor?(position: unknown): void;
  scroll?(position: unknown): void;
  setContextMenu(hasContextMenu: boolean): void;
  getKeyboardFocus(): Element | undefined;
  getAutomation?(): Automation;
}

/** Which style property fills which option, where the application leaves that open. The path is divided by slashes. */
export interface StyleRecord {
  readonly path: string;
  /** A property of style sheets, or one of those that `StyleProcessor` adds. */
  readonly property: string;
}

/** By one or several classes, divided by blanks. */
export type ChildStyleClasses = Readonly<Record<string, StyleRecord | readonly StyleRecord[]>>;

/** An option that holds a renderer, and the slot whose template can take its place. */
export interface RendererOption {
  readonly path: string;
  readonly slot?: string;
}

/** What a component draws for one row: the fields of the row or of its template, with the row's key and data. */
export interface ShapedItem {
  id: unknown;
  _itemData: unknown;
  _noTemplate?: boolean;
  [field: string]: unknown;
}

/** A row as it was fetched. */
export interface FetchedRow {
  readonly data: unknown;
  readonly key: unknown;
}

/** How the rows of a data provider become items. */
export interface DataConfig {
  /** The slot of the template for an item. */
  readonly templateName: string | ((row: FetchedRow) => string);
  /** The element whose properties that template sets, such as "kx-chart-item". */
  readonly templateElementName: string | ((row: FetchedRow) => string);
  /** The option that gets the items. */
  readonly resultPath: string;
  /** Slots whose results are out of date together with this option's. */
  readonly derivedTemplates?: readonly string[];
  /** Rows of a tree whose children are fetched. */
  readonly expandedKeySet?: KeySet | undefined;
  /** The deepest level whose children are fetched; below 0 nothing is fetched at all. */
  readonly maxFetchDepth?: number | undefined;
  /** Gives an item its children, where they do not simply stand under `resultPath`. */
  readonly processChildrenData?: (item: ShapedItem, row: FetchedRow, children: readonly Shaped[]) => void;
  /** Makes the option's value of the items. */
  readonly processOptionData?: (items: readonly Shaped[]) => unknown;
}

/** Undefined for a row that could not be made into an item. */
export type Shaped = ShapedItem | undefined;

export type DataConfigs = Readonly<Record<string, DataConfig>>;

/** All rows of a data option. Of a tree, both lists hold `TreeEntry`. */
export interface FetchedRows {
  readonly data: readonly unknown[];
  readonly keys: readonly unknown[];
}

export interface TreeEntry {
  value: unknown;
  /** Only where they were fetched. */
  children?: TreeEntry[];
}

/** What belongs at some paths of the options. */
export interface OptionValues {
  readonly paths: readonly string[];
  readonly values: readonly unknown[];
}

/** What the handlers of rows and templates tell their widget. */
export type HandlerEvent =
  | { readonly type: 'notReady' }
  | { readonly type: 'removeKeys'; readonly keys: readonly unknown[] }
  | { readonly type: 'clearState'; readonly dataProperty: string }
  | {
      readonly type: 'dataUpdated';
      readonly dataProperty: string;
      /** Where only templates gave new values: whose, and for which items. */
      readonly templateName?: string;
      readonly data?: readonly ChangedItem[];
    };

export interface ChangedItem {
  readonly key: unknown;
  readonly data: ShapedItem;
}

/** Fetches what is below a row that the user opens, and returns the items. */
export type FetchChildren = (
  dataProvider: DataProvider,
  expandedKeySet: KeySet,
  target: Record<string, unknown> | undefined,
  parentKey: unknown,
) => Promise<unknown>;
