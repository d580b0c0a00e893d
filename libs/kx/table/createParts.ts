/*
 * Builds the parts of a table around one shared host and returns them as a single object. The
 * constructors run in the order written here. The object exists only after the last of them has
 * returned, so a constructor can't reach another part through it. Apart from `TableInput`, no part
 * receives another one as an argument.
 */
import { TableAddRow } from './body/tableAddRow.ts';
import { TableAnnouncer } from './body/tableAnnouncer.ts';
import { TableBody } from './body/tableBody.ts';
import { TableHeader } from './body/tableHeader.ts';
import { TableData } from './data/tableData.ts';
import { TableScrollPosition } from './data/tableScrollPosition.ts';
import { TableStatus } from './data/tableStatus.ts';
import { TableActive } from './focus/tableActive.ts';
import { TableEditing } from './focus/tableEditing.ts';
import { TableInput } from './focus/tableInput.ts';
import type { TableHost } from './host.ts';
import { TableLayout } from './layout/tableLayout.ts';
import type { TablePart, TableParts } from './parts.ts';
import { TableDnd } from './selection/tableDnd.ts';
import { TableMenu } from './selection/tableMenu.ts';
import { TableSelection } from './selection/tableSelection.ts';
import { TableSorting } from './selection/tableSorting.ts';

/** Creates all parts of a table. The other parts have no access to `menu` and `input`. */
export function createParts(host: TableHost): TableParts & { readonly input: TablePart; readonly menu: TableMenu } {
  // `TableInput` takes these two as arguments, so they exist before the object does. The same
  // instances must be returned below, or input would work with a different state than the other
  // parts.
  const active = new TableActive(host);
  const editing = new TableEditing(host);
  return {
    layout: new TableLayout(host),
    data: new TableData(host),
    status: new TableStatus(host),
    scrollPosition: new TableScrollPosition(host),
    header: new TableHeader(host),
    body: new TableBody(host),
    addRow: new TableAddRow(host),
    announcer: new TableAnnouncer(host),
    active,
    editing,
    selection: new TableSelection(host),
    sorting: new TableSorting(host),
    dnd: new TableDnd(host),
    menu: new TableMenu(host),
    input: new TableInput(host, active, editing),
  };
}
