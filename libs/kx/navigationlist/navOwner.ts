import type { ListItem } from '../collections/listview/listItems.ts';

/** Options that determine the presentation of a navigation list. Changing one of them creates a new presentation. */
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

/** Members of the navigation list that its presentations use. */
export interface NavOwner {
  readonly settings: NavSettings;
  /** Key of the last focused item, even if that item has moved into the overflow menu. */
  getCurrentKey(): unknown;
  select(item: ListItem, event: Event): void;
  /** Collapses a group, unless a listener prevents it. */
  collapse(item: ListItem, event: Event): Promise<void>;
}

export const isHorizontal = ({ drillMode, edge }: NavSettings): boolean =>
  drillMode === 'none' && (edge === 'top' || edge === 'bottom');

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
