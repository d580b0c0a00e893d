/*
 * Creates an element for each name in a list, lets the page settle, and checks how parts are found
 * by locator. The widget modules are imported for their side effects, because an element that no
 * module has defined would have no widget to ask.
 */
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import 'kxs/kxcheckboxset';
import 'kxs/kxcolorpalette';
import 'kxs/kxcolorspectrum';
import 'kxs/kxconveyorbelt';
import 'kxs/kxdatagrid';
import 'kxs/kxdatetimepicker';
import 'kxs/kxdialog';
import 'kxs/kxfilmstrip';
import 'kxs/kxindexer';
import 'kxs/kxinputnumber';
import 'kxs/kxinputtext';
import 'kxs/kxlabel';
import 'kxs/kxlistview';
import 'kxs/kxmessages';
import 'kxs/kxmodule';
import 'kxs/kxnavigationlist';
import 'kxs/kxoptgroup';
import 'kxs/kxoption';
import 'kxs/kxpagingcontrol';
import 'kxs/kxpopup';
import 'kxs/kxradioset';
import 'kxs/kxselectcombobox';
import 'kxs/kxselectsingle';
import 'kxs/kxslider';
import 'kxs/kxswitcher';
import 'kxs/kxtable';
import 'kxs/kxtreeview';
import { getNodeBySubId, getSubIdByNode } from './componentAccess.ts';

const page = useTestPage();

/**
 * The names lack the prefix, which the test adds. Splitting at whitespace lets the list wrap, but
 * the text must not begin or end with whitespace, or an empty name would become a case.
 */
const tags =
  `checkboxset color-palette color-spectrum combobox-many combobox-one conveyor-belt data-grid dialog film-strip
  indexer input-date input-date-time input-number input-password input-text input-time label list-view message messages
  module navigation-list optgroup option paging-control popup radioset select-many select-one select-single slider switcher
  tab-bar table text-area tree-view`.split(/\s+/);

it.each(tags)('automated tests find kx-%s by a locator, but no parts with unknown names', async (name) => {
  const element = document.createElement(`kx-${name}`);
  page.host.append(element);
  await page.settle();
  // The node for an empty locator may be the element itself, lie inside it or surround it.
  const own = getNodeBySubId(element, {});
  expect(own instanceof Node && (element.contains(own) || own.contains(element))).toBe(true);
  // Null and undefined both count as "not found".
  expect([getNodeBySubId(element, { subId: 'none' }) ?? null, getSubIdByNode(element, page.host) ?? null]).toEqual([
    null,
    null,
  ]);
});
