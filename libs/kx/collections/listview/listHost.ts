import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { BusyTasks } from '../common/busyTasks.ts';
import type { ListForm } from './listForm.ts';
import type { ListItem, ListItems } from './listItems.ts';
import type { ListViewOptions } from './listViewOptions.ts';

type Name = keyof ListViewOptions & string;

/** What the parts of a list view share: its elements and items, and the way to its options and events. */
export interface ListHost {
  /** Around the list. It scrolls, unless the page names another scroller. */
  readonly root: HTMLElement;
  readonly list: HTMLElement;
  readonly items: ListItems;
  readonly tasks: BusyTasks;
  readonly isCustomElement: boolean;
  /** May be another one each time that the list takes up its data. */
  getForm(): ListForm;
  read<Option extends Name>(option: Option): Exclude<ListViewOptions[Option], undefined> | null;
  /** Writes by itself, or for an event of the user. */
  write(values: Partial<ListViewOptions>, event?: Event, moreDetail?: Readonly<Record<string, unknown>>): void;
  /** False when a listener cancelled what the event stands for. */
  emit(type: string, event: Event | undefined, detail: object): boolean;
  /** False when the user may not have these items selected. */
  maySelect(keys: KeySet, event: Event): boolean;
  /** Moves the focus to an item. Its ring shows unless the user has just pointed at something. */
  focus(item: ListItem): void;
  translate(key: string, ...parameters: readonly unknown[]): string;
  /** Without an effect, the theme says how. Settles at once where nobody can see it. */
  animate(element: HTMLElement, action: string, effect?: EffectRequest): Promise<unknown>;
}
