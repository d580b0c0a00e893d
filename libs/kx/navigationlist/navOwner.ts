import type { ListItem } from '../collections/listview/listItems.ts';

/** What the forms of a navigation list go by. A change of these makes a new form. */
export interface NavSettings {
  readonly isTabBar: boolean;
  readonly isReorderable: boolean;
  readonly drillMode: 'none' | 'collapsible' | 'sliding';
  readonly navigationLevel: 'application' | 'page';
  readonly edge: 'top' | 'bottom' | 'start' | 'end';
  readonly display: 'all' | 'icons' | 'stacked';
  readonly layout: 'condense' | 'stretch';
  readonly overflow: 'hidden' | 'popup';
  readonly truncation: 'none' | 'progressive';
  readonly rootLabel: string;
  readonly hierarchyMenuThreshold: number;
}

/** What the forms ask of their widget. */
export interface NavOwner {
  readonly settings: NavSettings;
  /** The key of the item on which the user was last, also while something else stands for it. */
  getCurrentKey(): unknown;
  select(item: ListItem, event: Event): void;
  /** Closes a group, unless a listener objects. */
  collapse(item: ListItem, event: Event): Promise<void>;
}

export const isHorizontal = ({ drillMode, edge }: NavSettings): boolean =>
  drillMode === 'none' && (edge === 'top' || edge === 'bottom');

/** By which the style sheet knows how the list looks. */
export function classesOf(settings: NavSettings): readonly string[] {
  const { isTabBar, drillMode, navigationLevel, edge, display, layout } = settings;
  const isApplication = !isTabBar || navigationLevel === 'application';
  return [
    drillMode === 'none' && (isApplication ? 'kx-navigationlist-app-level' : 'kx-navigationlist-page-level'),
    drillMode !== 'none' && `kx-navigationlist-${drillMode}`,
    display === 'icons' && 'kx-navigationlist-icon-only',
    display === 'stacked' && 'kx-navigationlist-stack-icon-label',
    ...(isHorizontal(settings)
      ? [
          'kx-navigationlist-horizontal',
          edge === 'bottom' && 'kx-navigationlist-bottom-edge',
          layout === 'condense' && 'kx-navigationlist-condense',
        ]
      : []),
  ].filter((name) => name !== false);
}
