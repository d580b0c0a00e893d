import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { BusyTasks } from '../common/busyTasks.ts';
import type { ListItem, ListItems } from './listItems.ts';
import type { ListPresentation } from './listPresentation.ts';
import type { ListViewOptions } from './listViewOptions.ts';

type Name = keyof ListViewOptions & string;

/** Everything that the parts of a list view share: its elements and items, and access to its options and events. */
export interface ListHost {
  /** Contains the list. It scrolls, unless the application specifies another scroller. */
  readonly root: HTMLElement;
  readonly list: HTMLElement;
  readonly items: ListItems;
  readonly tasks: BusyTasks;
  readonly isCustomElement: boolean;
  /** Returns the element that scrolls the list. */
  getScroller(): HTMLElement;
  /** The presentation can change each time the list loads its data. */
  getPresentation(): ListPresentation;
  read<Option extends Name>(option: Option): Exclude<ListViewOptions[Option], undefined> | null;
  /** Writes options that the list changes itself. `event` is the user's event that caused this, if any. */
  write(values: Partial<ListViewOptions>, event?: Event, moreDetail?: Readonly<Record<string, unknown>>): void;
  /** Fires an event. Returns false if a listener canceled it. */
  emit(type: string, event: Event | undefined, detail: object): boolean;
  /** Returns false if the user isn't allowed to select these items. */
  maySelect(keys: KeySet, event: Event): boolean;
  /** Moves the focus to an item. Shows the focus ring, unless the user has just used a pointer. */
  focus(item: ListItem): void;
  translate(key: string, ...parameters: readonly unknown[]): string;
  /** Animates an element. Without an effect, the theme decides. Resolves immediately if the element isn't visible. */
  animate(element: HTMLElement, action: string, effect?: EffectRequest): Promise<boolean>;
}
