/*
 * Translates between the locators used by tests and the component's own string ids, such as
 * cell[1,2]#overflow. The two functions are counterparts, so a new kind of part has to be added to
 * both. Nodes need a callback, because locators contain ids and the strings contain indexes.
 */
import type { Id } from '../../plx/component/contract.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { splitSubId } from '../nboxAutomation.ts';

/** Converts a locator, as tests of applications use it, to the component's own id. */
export function locatorToSubId(
  locator: SubIdLocator & Readonly<Record<string, unknown>>,
  indexOf: (id: Id) => number | undefined,
): string {
  const { subId, row, column, id, groupCategory } = locator;
  const cell = `cell[${row},${column}]`;
  // Compares with undefined and null, since row 0 and column 0 are valid. Groups that span cells
  // have neither, and their id gets no cell prefix.
  const hasCell = row !== undefined && row !== null && column !== undefined && column !== null;
  switch (subId) {
    case 'kx-nbox-cell':
      return cell;
    case 'kx-nbox-dialog':
      return 'dialog';
    case 'kx-nbox-dialog-close-button':
      return 'dialog#closeButton';
    case 'kx-nbox-group-node':
      return `${hasCell ? `${cell}#` : ''}groupNode[${groupCategory}]`;
    case 'kx-nbox-node':
      return `node[${indexOf(id)}]`;
    case 'kx-nbox-overflow':
      return `${cell}#overflow`;
    case 'kx-nbox-tooltip':
      return 'tooltip';
    default:
      return subId ?? '';
  }
}

/**
 * Returns what the first pair of brackets encloses: "2,1" for cell[2,1], and an empty string if
 * there are none.
 */
const inBrackets = (text: string) => /[[{]([^\]}]*)[\]}]/.exec(text)?.[1] ?? '';

/**
 * Rows and columns come back as strings: cell[1,2] yields row "1" and column "2". An unknown id
 * yields an empty subId.
 */
export function subIdToLocator(
  subId: string,
  idAt: (index: number) => Id,
): SubIdLocator & Readonly<Record<string, unknown>> {
  const [component, action] = splitSubId(subId);
  if (component.startsWith('node')) return { subId: 'kx-nbox-node', id: idAt(Number(inBrackets(component))) };
  if (component.startsWith('groupNode')) return { subId: 'kx-nbox-group-node', groupCategory: inBrackets(component) };
  if (component === 'tooltip') return { subId: 'kx-nbox-tooltip' };
  if (component === 'dialog') return { subId: action ? 'kx-nbox-dialog-close-button' : 'kx-nbox-dialog' };
  if (!component.startsWith('cell')) return { subId: '' };
  const [row = '', column = ''] = inBrackets(component).split(',');
  if (action.startsWith('groupNode'))
    return { subId: 'kx-nbox-group-node', row, column, groupCategory: inBrackets(action) };
  return { subId: action === 'overflow' ? 'kx-nbox-overflow' : 'kx-nbox-cell', row, column };
}
