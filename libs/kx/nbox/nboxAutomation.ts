/*
 * Translates between drawn parts of an n-box and readable ids, in both directions, and gives tests
 * plain data about nodes, groups, titles and the drawer. `GetSubIdForDomElement` builds an id from
 * the ancestors of a part; `getDomElementForSubId` splits an id at its action and searches the
 * current picture. Nothing is cached here, so results reflect the latest render, and parts that
 * aren't drawn yield undefined. The two directions must be changed together, as they share the
 * format of the ids.
 */
import { compareValues } from '../kernel/equality.ts';
import { Automation } from '../plx/component/automation.ts';
import type { Id } from '../plx/component/contract.ts';
import { IconButton } from '../plx/controls/iconButton.ts';
import type { Displayable } from '../plx/scene/displayable.ts';
import type { NBox } from './nbox.ts';
import type { NBoxNodeOptions } from './nboxOptions.ts';
import { getLookOf, NBoxCategoryNode } from './parts/categoryNode.ts';
import { NBoxDrawer } from './parts/drawer.ts';
import { NBoxCell } from './parts/nboxCell.ts';
import { NBoxNode } from './parts/nboxNode.ts';
import { NBoxOverflowButton } from './parts/overflowButton.ts';

const brackets = (...values: readonly string[]) => `[${values.join(',')}]`;
const braces = (category: string) => `{${category}}`;

/** Splits an id at the "#" before its action. The id of a group stays whole, since its "#" can belong to a color. */
export function splitSubId(subId: string): readonly [component: string, action: string] {
  // In "cell[high,low]#groupNode{color:#ff0000}", the first "#" separates the cell from the
  // action, and the one of the color stays in the action. An id without an action, such as
  // "node[3]", gets an empty one.
  const index = subId.startsWith('groupNode') ? -1 : subId.indexOf('#');
  return index < 0 ? [subId, ''] : [subId.slice(0, index), subId.slice(index + 1)];
}

/** Identifies the parts of an n-box for tests of applications, with ids such as "cell[high,low]#overflow". */
export class NBoxAutomation extends Automation<NBox> {
  /**
   * Returns -1 for an unknown id, which then finds no node in the picture.
   */
  getNodeIndexFromId(id: Id): number {
    return this.component.model.nodes.findIndex((node) => compareValues(node.id, id));
  }

  getNodeIdFromIndex(index: number): Id {
    return this.component.model.nodes[index]?.id;
  }

  /**
   * Takes the first part on the path that has an id of its own, so the path has to run from the
   * inside out: a node in a cell is reported as the node.
   */
  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const path = node.getPathToStage();
    // Searched in advance, because overflow buttons and bubbles need the id of the cell around
    // them. A bubble outside the cells has no such prefix.
    const cell = path.find((part) => part instanceof NBoxCell);
    const cellId = cell && `cell${brackets(cell.getData().row, cell.getData().column)}`;
    // The icon lies within the drawer or cell that it closes, so the loop reaches that part and
    // adds the action there.
    const isButton = path.some((part) => part instanceof IconButton);
    for (const part of path) {
      if (part instanceof NBoxNode)
        return `node${brackets(String(this.component.model.nodes.indexOf(part.getData())))}`;
      if (part instanceof NBoxOverflowButton) return `${cellId}#overflow`;
      if (part instanceof NBoxCategoryNode) return `${cellId ? `${cellId}#` : ''}groupNode${this.#nameGroup(part)}`;
      if (part instanceof NBoxDrawer) return isButton ? 'dialog#closeButton' : 'dialog';
      if (part instanceof NBoxCell) return isButton ? `${cellId}#closeButton` : cellId;
    }
    return undefined;
  }

  /**
   * Returns the group's category. It's in brackets if its nodes have a `groupCategory`, and for merged small groups.
   * Other categories are in braces, and can have several parts.
   */
  #nameGroup({ group }: NBoxCategoryNode): string {
    // The first member stands for the whole group. The condition covers both alternatives before
    // the "?", so either one leads to brackets.
    const [first] = this.component.model.getMembers(group);
    return first?.groupCategory || group.isOther ? brackets(group.category) : braces(group.category);
  }

  override getDomElementForSubId(subId: string): Element | undefined {
    const picture = this.component.getPicture();
    const [component, action] = splitSubId(subId);
    if (!picture) return undefined;
    // The number in "node[3]" is an index into all nodes of the model, which is also the key in
    // the picture. Within a cell or the drawer, numbers count differently.
    if (component.startsWith('node')) return picture.nodes.get(this.#indexIn(component))?.getElem();
    if (component.startsWith('groupNode')) return this.#findGroup(component, undefined)?.getElem();
    if (component === 'dialog') return this.#findInDrawer(picture.drawer, action)?.getElem();
    if (!component.startsWith('cell')) return super.getDomElementForSubId(subId);
    // From "cell[high,low]", this takes "high,low" and splits it into the row "high" and the
    // column "low".
    const [row = '', column = ''] = component.slice('cell['.length, -1).split(',');
    const index = this.component.model.getCellIndex(row, column);
    return index === undefined ? undefined : this.#findInCell(index, action)?.getElem();
  }

  /**
   * Gives 12 for "node[12]". Text without such a number gives NaN, with which the lookups find
   * nothing.
   */
  #indexIn = (text: string) => Number(/\[(\d+)\]/.exec(text)?.[1] ?? Number.NaN);

  #findInDrawer(drawer: NBoxDrawer | undefined, action: string): Displayable | undefined {
    if (!drawer || !action) return drawer;
    if (action === 'closeButton') return drawer.getCloseButton();
    // Counts the drawn nodes in their order in the picture, so "node[2]" is the third one,
    // whatever its index in the model.
    return [...(this.component.getPicture()?.nodes.values() ?? [])][this.#indexIn(action)];
  }

  #findInCell(index: number, action: string): Displayable | undefined {
    const picture = this.component.getPicture();
    const cell = picture?.cells[index];
    if (!action) return cell;
    // Falls back to the overflow part itself if it has no button.
    if (action === 'overflow') return picture?.overflows.get(index)?.getButton() ?? picture?.overflows.get(index);
    if (action === 'closeButton') return cell?.getCloseButton();
    if (action.startsWith('groupNode')) return this.#findGroup(action, index);
    // Counts just the drawn nodes of this cell: "cell[high,low]#node[0]" is its first one, while
    // "node[0]" is the first of the model.
    const cellNodes = [...(picture?.nodes.values() ?? [])].filter(
      (node) => this.component.model.cellOf(node.getData()) === index,
    );
    return cellNodes[this.#indexIn(action)];
  }

  /** Accepts brackets instead of braces, since locators use brackets for all groups. */
  #findGroup(text: string, cell: number | undefined): NBoxCategoryNode | undefined {
    // Cuts off one character at each end of the category, so brackets and braces both work:
    // "groupNode{color:#ff0000}" gives "color:#ff0000".
    const category = text.slice('groupNode['.length, -1);
    const bubbles = this.component.getPicture()?.bubbles ?? [];
    // Bubbles outside the cells match if `cell` is undefined. The same category can occur in
    // several cells, so both values are compared.
    return bubbles.find(({ group }) => group.cell === cell && group.category === category);
  }

  getData(key: string, id?: string): unknown {
    const { rows, columns, hasData } = this.component.model;
    const { rowsTitle, columnsTitle, groupBehavior } = this.component.getOptions();
    if (!hasData) return undefined;
    const labelOf = (bands: typeof rows) => {
      const band = bands.find((each) => each.id === id);
      return band && { label: band.label };
    };
    const values: Readonly<Record<string, () => unknown>> = {
      rowsTitle: () => rowsTitle,
      columnsTitle: () => columnsTitle,
      rowCount: () => rows.length,
      columnCount: () => columns.length,
      row: () => labelOf(rows),
      column: () => labelOf(columns),
      groupBehavior: () => groupBehavior,
    };
    // The check for own keys keeps names such as "toString" from finding inherited functions.
    // Unknown keys give undefined.
    return Object.hasOwn(values, key) ? values[key]?.() : undefined;
  }

  getDialog() {
    const group = this.component.getPicture()?.drawer?.group;
    if (!group) return undefined;
    // The category "color:#ff0000;shape:circle" becomes an object with `color` and `shape`. Pieces
    // that don't consist of exactly two parts around a colon, such as a plain name, are left out.
    const pairs = group.category.split(';').map((piece) => piece.split(':'));
    return {
      label: this.component.model.getGroupLabel(group),
      getNodeCount: () => group.members.length,
      groupInfo: Object.fromEntries(pairs.filter((pair) => pair.length === 2)),
    };
  }

  /**
   * Works for drawn nodes. A node that is hidden or represented by a bubble gives undefined, even
   * if the model has it.
   */
  _getNode({ id }: NBoxNodeOptions) {
    const node = this.component.getPicture()?.nodes.get(this.getNodeIndexFromId(id));
    if (!node) return undefined;
    const { color, indicatorColor, label, secondaryLabel, icon, indicatorIcon } = node.getData();
    return {
      selected: node.isSelected(),
      tooltip: node.getShortDesc(),
      color,
      indicatorColor,
      label,
      secondaryLabel,
      icon,
      indicatorIcon,
    };
  }

  /**
   * Expects the id of the group, not an id in the format "groupNode[...]". Colors and icon come
   * from `getLookOf`, since a group has no such options of its own here.
   */
  _getGroupNodeData(id: string) {
    const bubble = this.component.getPicture()?.bubbles.find(({ group }) => group.id === id);
    if (!bubble) return undefined;
    const { color, indicatorColor, icon: indicatorIcon } = getLookOf(this.component, bubble.group);
    const size = bubble.group.members.length;
    return {
      selected: bubble.isSelected(),
      color,
      indicatorColor,
      indicatorIcon,
      tooltip: bubble.getShortDesc(),
      size,
    };
  }
}
