import type { ItemContext } from '../collections/listview/listViewOptions.ts';
import { element } from '../elements/element.ts';
import { anything, boolean, either, number, object, oneOf, onlyBound, record, string } from '../elements/property.ts';
import { ExpandedKeySet, type KeySet } from '../providers/keys/keySet.ts';
import type { OptionsOf } from '../widget/bridge/defineWidget.ts';

type Condition = (context: ItemContext) => boolean;

const properties = {
  /** Flat or hierarchical data provider. Without one, the list shows the markup inside the element. */
  data: anything(),
  /** Name of the variable through which templates access their item. */
  as: string.or(''),
  selection: anything().or(null).writeback(),
  currentItem: anything().or(null).writeback(),
  display: oneOf('all', 'icons', 'stacked').or('all'),
  /** Side of the page on which the list is shown. At the top and bottom, it becomes a horizontal bar. */
  edge: oneOf('bottom', 'end', 'start', 'top').or('start'),
  item: record({
    /** Appends a link to the context's `parentElement`, or returns the content to insert. */
    renderer: onlyBound<(context: ItemContext) => unknown>(),
    selectable: either(boolean, object()).as<boolean | Condition>(),
    focusable: onlyBound<Condition>(),
  }).or({ selectable: true }),
  /** With "stretch", the tabs of a horizontal bar fill its width. With "condense", they keep their natural width. */
  layout: oneOf('condense', 'stretch').or('stretch'),
  /** With "popup", tabs that don't fit move into a menu. */
  overflow: oneOf('hidden', 'popup').or('hidden'),
  /** With "progressive", labels are truncated before tabs overflow. */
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
    /** Whether users can reorder tabs. The list only emits `kxReorder`: the application reorders its data. */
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
    /** With "collapsible", groups expand in place. With "sliding", an expanded group replaces the whole list. */
    drillMode: oneOf('none', 'collapsible', 'sliding').or('none'),
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    /** Whether the links lead through the application or within a page. */
    navigationLevel: oneOf('application', 'page').or('page'),
    /** Depth from which a sliding list offers a menu of the levels above. A negative number disables the menu. */
    hierarchyMenuThreshold: number.or(2).asOption('hierarchyMenuDisplayThresholdLevel'),
    /** Title of the top level of a sliding list. */
    rootLabel: string.or(''),
    translations: record({ ...texts, hierMenuBtnLabel: string, previousIcon: string }).or({}),
  },
  {
    ...shared,
    events: [...shared.events, 'kxBeforeExpand', 'kxExpand', 'kxBeforeCollapse', 'kxCollapse'],
  },
);

export type NavigationListOptions = OptionsOf<typeof kxNavigationList> & OptionsOf<typeof kxTabBar>;
