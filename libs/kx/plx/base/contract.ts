import type { DataProvider } from '../../providers/contract.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { Automation } from '../component/automation.ts';
import type { Id } from '../component/contract.ts';
import type { Displayable } from '../scene/displayable.ts';

/**
 * Component that a widget draws: a `BaseComponent` of the toolkit. Only the widget and the component know the type of
 * its options.
 */
export interface PlxComponent extends Displayable {
  /** Without options, draws the previous ones at the new size. */
  render(options?: object, width?: number, height?: number): void;
  highlight(categories: readonly string[]): void;
  select(selection: readonly Id[]): void;
  positionDataCursor?(position: unknown): void;
  scroll?(position: unknown): void;
  setContextMenu(hasContextMenu: boolean): void;
  getKeyboardFocus(): Element | undefined;
  getAutomation?(): Automation;
}

/**
 * Option that gets its value from a style property if the application doesn't set it. Slashes separate the parts of the
 * path.
 */
export interface StyleRecord {
  readonly path: string;
  /** A CSS property, or one of the additional properties of `StyleProcessor`. */
  readonly property: string;
}

/** Options that get their values from CSS classes. Each key is one or more classes, separated by spaces. */
export type ChildStyleClasses = Readonly<Record<string, StyleRecord | readonly StyleRecord[]>>;

/** Option that contains a renderer, and the slot for a template that can replace the renderer. */
export interface RendererOption {
  readonly path: string;
  readonly slot?: string;
}

/** Item that a component draws for a row: the fields of the row or of its template, with the row's key and data. */
export interface ItemFromRow {
  id: unknown;
  _itemData: unknown;
  _noTemplate?: boolean;
  [field: string]: unknown;
}

export interface FetchedRow {
  readonly data: unknown;
  readonly key: unknown;
}

/** Describes how rows of a data provider become items. */
export interface DataConfig {
  /** Slot of the template for an item. */
  readonly templateName: string | ((row: FetchedRow) => string);
  /** Element whose properties the template sets, such as "kx-chart-item". */
  readonly templateElementName: string | ((row: FetchedRow) => string);
  /** Path of the option that receives the items. */
  readonly resultPath: string;
  /** Slots of templates whose items are cleared together with those of this option. */
  readonly derivedTemplates?: readonly string[];
  /** Keys of tree rows whose children are fetched. */
  readonly expandedKeySet?: KeySet | undefined;
  /** Deepest level of a tree to fetch: 0 for only the top rows. If it's negative, nothing is fetched at all. */
  readonly maxFetchDepth?: number | undefined;
  /** Adds the children to an item. Only needed if they don't belong under `resultPath`. */
  readonly processChildrenData?: (item: ItemFromRow, row: FetchedRow, children: readonly ItemOrInvalid[]) => void;
  /** Converts the items to the value of the option. */
  readonly processOptionData?: (items: readonly ItemOrInvalid[]) => unknown;
}

/** Undefined if the row couldn't be converted to an item. */
export type ItemOrInvalid = ItemFromRow | undefined;

export type DataConfigs = Readonly<Record<string, DataConfig>>;

/** All rows of a data option. For trees, both lists contain `TreeEntry` objects. */
export interface FetchedRows {
  readonly data: readonly unknown[];
  readonly keys: readonly unknown[];
}

export interface TreeEntry {
  value: unknown;
  /** Undefined if they weren't fetched. */
  children?: TreeEntry[];
}

/** Option paths, and the value for each of them. */
export interface OptionValues {
  readonly paths: readonly string[];
  readonly values: readonly unknown[];
}

/** Events that the handlers of rows and templates send to their widget. */
export type HandlerEvent =
  | { readonly type: 'notReady' }
  | { readonly type: 'removeKeys'; readonly keys: readonly unknown[] }
  | { readonly type: 'clearState'; readonly dataProperty: string }
  | {
      readonly type: 'dataUpdated';
      readonly dataProperty: string;
      /** Slot of a template and its changed items, if only templates provided new values. */
      readonly templateName?: string;
      readonly data?: readonly ChangedItem[];
    };

export interface ChangedItem {
  readonly key: unknown;
  readonly data: ItemFromRow;
}

/** Fetches the children of a row that the user expands, and returns the items. */
export type FetchChildren = (
  dataProvider: DataProvider,
  expandedKeySet: KeySet,
  target: Record<string, unknown> | undefined,
  parentKey: unknown,
) => Promise<unknown>;
