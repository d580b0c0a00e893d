import type { ItemContext } from '../collections/listview/listViewOptions.ts';
import { element } from '../elements/element.ts';
import { anything, boolean, either, number, object, oneOf, onlyBound, record, string } from '../elements/property.ts';
import { ExpandedKeySet, type KeySet } from '../providers/keys/keySet.ts';
import type { OptionsOf } from '../widget/bridge/defineWidget.ts';

type Condition = (context: ItemContext) => boolean;

const properties = {
  /** A data provider, flat or a tree. Without it, the list shows the markup inside. */
  data: anything(),
  /** Under which name templates see what they draw. */
  as: string.or(''),
  selection: anything().or(null).writeback(),
  currentItem: anything().or(null).writeback(),
  display: oneOf('all', 'icons', 'stacked').or('all'),
  /** On which side of the page it stands. At the top and at the bottom, it is a horizontal bar. */
  edge: oneOf('bottom', 'end', 'start', 'top').or('start'),
  item: record({
    /** Appends a link to the context's `parentElement`, or returns what to insert. */
    renderer: onlyBound<(context: ItemContext) => unknown>(),
    selectable: either(boolean, object()).as<boolean | Condition>(),
    focusable: onlyBound<Condition>(),
  }).or({ selectable: true }),
  /** Whether the tabs of a horizontal bar share its width. */
  layout: oneOf('condense', 'stretch').or('stretch'),
  /** What becomes of tabs that find no room. */
  overflow: oneOf('hidden', 'popup').or('hidden'),
  /** Whether labels shrink before tabs find no room. */
  truncation: oneOf('none', 'progressive').or('none'),
};

const texts = {
  msgFetchingData: string,
  msgNoData: string,
  overflowItemLabel: string,
  selectedLabel: string,
};

const shared = {
  events: ['kxBeforeSelect', 'kxBeforeDeselect', 'kxDeselect', 'kxBeforeCurrentItem', 'kxAnimateStart', 'kxAnimateEnd'],
  methods: ['refresh', 'getContextByNode', 'getNodeBySubId', 'getSubIdByNode'],
  slots: ['', 'itemTemplate', 'noData', 'contextMenu'],
  extension: { _INNER_ELEM: 'ul', _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'] },
} as const;

export const kxTabBar = element(
  'kx-tab-bar',
  {
    ...properties,
    /** Whether the user may ask for another order, which the page gives the tabs in its data. */
    reorderable: oneOf('disabled', 'enabled').or('disabled'),
    translations: record({
      ...texts,
      accessibleReorderAfterItem: string,
      accessibleReorderBeforeItem: string,
      accessibleReorderTouchInstructionText: string,
      labelCut: string,
      labelPasteBefore: string,
      labelPasteAfter: string,
      labelRemove: string,
      removeCueText: string,
    }).or({}),
  },
  { ...shared, events: [...shared.events, 'kxBeforeRemove', 'kxRemove', 'kxReorder'] },
);

export const kxNavigationList = element(
  'kx-navigation-list',
  {
    ...properties,
    /** Groups open in their place, or take the place of the whole list. */
    drillMode: oneOf('none', 'collapsible', 'sliding').or('none'),
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    /** Whether it leads through the application or through a page. */
    navigationLevel: oneOf('application', 'page').or('page'),
    /** From how many levels down a sliding list offers a menu of those above. Never, if that is less than 0. */
    hierarchyMenuThreshold: number.or(2).asOption('hierarchyMenuDisplayThresholdLevel'),
    /** Names the uppermost level of a sliding list. */
    rootLabel: string.or(''),
    translations: record({ ...texts, hierMenuBtnLabel: string, previousIcon: string }).or({}),
  },
  {
    ...shared,
    events: [...shared.events, 'kxBeforeExpand', 'kxExpand', 'kxBeforeCollapse', 'kxCollapse'],
  },
);

export type NavigationListOptions = OptionsOf<typeof kxNavigationList> & OptionsOf<typeof kxTabBar>;
