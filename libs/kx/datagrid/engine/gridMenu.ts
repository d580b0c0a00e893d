import '../../controls/menu/menu.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { isRemoved } from '../../kernel/dom/isRemoved.ts';
import { isActionableElement } from '../../kernel/dom/keyboardFocus.ts';
import { setCommandState } from '../../widget/contextMenu/commands.ts';
import { MenuCommands } from '../../widget/contextMenu/menuCommands.ts';
import type { MenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { describeItem, findAnywhere, findDrawn } from './active/currentCell.ts';
import { isInRange } from './cellRanges.ts';
import { type FoundItem, findItem } from './findItem.ts';
import type { GridHost } from './host.ts';
import { type GridAction, GridCommands, type RunGridAction } from './menu/gridCommands.ts';
import type { GridPart } from './parts.ts';
import './menu/icons.css';

const labelKeys = {
  resize: 'labelResize',
  resizeColumn: 'labelResizeWidth',
  resizeRow: 'labelResizeHeight',
  resizeWidth: 'labelResizeWidth',
  resizeHeight: 'labelResizeHeight',
  resizeFitToContent: 'labelResizeFitToContent',
  sortCol: 'labelSortCol',
  sortColAsc: 'labelSortColAsc',
  sortColDsc: 'labelSortColDsc',
  sortRow: 'labelSortRow',
  sortRowAsc: 'labelSortRowAsc',
  sortRowDsc: 'labelSortRowDsc',
  cutCells: 'labelCut',
  copyCells: 'labelCopy',
  pasteCells: 'labelPaste',
  autoFill: 'labelFill',
  cut: 'labelCutRow',
  paste: 'labelPasteRow',
  discontiguousSelection: 'labelSelectMultiple',
} as const;

type Command = keyof typeof labelKeys;

const isCommand = (name: string): name is Command => name in labelKeys;

/** Commands with a submenu, and the commands in there. */
const groups = {
  resize: ['resizeWidth', 'resizeHeight'],
  sortCol: ['sortColAsc', 'sortColDsc'],
  sortRow: ['sortRowAsc', 'sortRowDsc'],
} as const satisfies Partial<Record<Command, readonly GridAction[]>>;

const membersOf: Partial<Record<Command, readonly Command[]>> = groups;

const icons: Partial<Record<Command, string>> = {
  cutCells: 'kx-ux-ico-cut',
  copyCells: 'kx-ux-ico-copy',
  pasteCells: 'kx-ux-ico-paste',
};

/** Alternative names of commands. */
const aliases: Partial<Record<Command, GridAction>> = { resizeColumn: 'resizeWidth', resizeRow: 'resizeHeight' };

const groupsOfOwnMenu: readonly (readonly GridAction[])[] = [
  ['sortColAsc', 'sortColDsc', 'sortRowAsc', 'sortRowDsc'],
  ['resizeWidth', 'resizeHeight', 'resizeFitToContent'],
  ['cutCells', 'copyCells', 'pasteCells', 'autoFill'],
  ['cut', 'paste'],
  ['discontiguousSelection'],
];

/** Context menu with the commands for a cell, header or label. The application can provide its own menu. */
export class GridMenu implements GridPart {
  #ownMenu: HTMLElementTagNameMap['kx-menu'] | undefined;
  readonly #commands: MenuCommands<Command>;
  readonly #gridCommands: GridCommands;
  #actions: ReadonlyMap<Command, RunGridAction> = new Map();
  #ended = new AbortController().signal;

  constructor(private readonly host: GridHost) {
    const labelOf = (command: Command) => host.translate(labelKeys[command]);
    this.#commands = new MenuCommands('kx-datagrid-', { isCommand, labelOf, groups, icons });
    this.#gridCommands = new GridCommands(host);
  }

  attach(ended: AbortSignal): void {
    this.#ended = ended;
    ended.addEventListener('abort', () => this.#ownMenu?.remove());
  }

  /** The grid's own menu, created on first use. */
  get ownMenu(): HTMLElement {
    this.#ownMenu ??= this.#make();
    return this.#ownMenu;
  }

  /**
   * Called before a menu opens. Returns the cell, header or label that it is for. Undefined if there are no commands to
   * choose from.
   */
  prepare(menu: Element, event: Event, gesture: MenuGesture): FoundItem | undefined {
    const target = this.#findTarget(event);
    if (!target) return undefined;
    const isOwnMenu = menu === this.#ownMenu;
    if (!this.#makeActive(target, event)) return undefined;
    this.#actions = this.#gridCommands.createActions(target);
    const entries = this.#commands.label(menu);
    for (const [entry, command] of entries) {
      // Users with a mouse or keyboard can hold a modifier key instead.
      const isLeftOut = isOwnMenu && command === 'discontiguousSelection' && gesture !== 'touch';
      const actions = membersOf[command] ?? [command];
      const isAvailable = !isLeftOut && actions.some((action) => this.#actionFor(action) !== undefined);
      setCommandState(entry, isOwnMenu && !isAvailable, !isAvailable);
      if (command === 'discontiguousSelection') {
        this.#showWhetherOn(entry, this.host.parts.selection.isDiscontiguous);
      }
    }
    if (isOwnMenu) showDividers(menu);
    // Rows and columns may be inserted or removed while the menu is open.
    const place = describeItem(this.host, target.item);
    const run = async (command: Command, choice: Event) => {
      const item = findDrawn(this.host, place) ?? (await findAnywhere(this.host, place));
      if (item) this.#actionFor(command)?.(choice, item);
    };
    this.#commands.handleCommands(menu, (command, choice) => void run(command, choice), this.#ended);
    return isOwnMenu && [...entries.keys()].every(({ hidden }) => hidden) ? undefined : target;
  }

  /**
   * Returns the target of the menu. Undefined if it's a control in a cell, for which the browser may have its own menu.
   */
  #findTarget({ target }: Event): FoundItem | undefined {
    const { current, element } = this.host.parts.active;
    // If the cell was removed during a long press, the menu must not open for another one.
    if (isRemoved(target)) return undefined;
    const found = findItem(this.host, target) ?? (current && element && { item: current, element });
    let inner = target instanceof Element ? target : null;
    if (isFormFieldTarget(target)) return undefined;
    for (; inner && inner !== found?.element && found?.element.contains(inner); inner = inner.parentElement) {
      if (isActionableElement(inner)) return undefined;
    }
    return found;
  }

  /**
   * Activates and selects the target of the menu, unless it's already selected. Returns false if a listener objected.
   */
  #makeActive({ item }: FoundItem, event: Event): boolean {
    const { active, selection } = this.host.parts;
    const isSelected = item.type === 'cell' && selection.ranges.some((range) => isInRange(item, range));
    if (isSelected) return true;
    if (!active.goTo(item, event)) return false;
    if (item.type === 'cell') selection.select(item, { event });
    return true;
  }

  #actionFor(command: Command) {
    return this.#actions.get(aliases[command] ?? command);
  }

  #showWhetherOn(entry: HTMLElement, isOn: boolean): void {
    if (entry.localName === 'li') {
      // Plain lists have no slot for an icon.
      const labelKey = isOn ? 'labelDisableNonContiguous' : 'labelEnableNonContiguous';
      this.#commands.setTemporaryLabel(entry, this.host.translate(labelKey));
      return;
    }
    const existingIcon = entry.querySelector('[slot="endIcon"]');
    if (existingIcon || !isOn) {
      existingIcon?.toggleAttribute('hidden', !isOn);
      return;
    }
    const icon = document.createElement('span');
    Object.assign(icon, { slot: 'endIcon', className: 'vkm-icon', textContent: 'check', role: 'img' });
    icon.ariaLabel = this.host.translate('labelOn');
    relocatingSlots(() => entry.append(icon));
  }

  #make(): HTMLElementTagNameMap['kx-menu'] {
    const { root, id } = this.host;
    const menu = document.createElement('kx-menu');
    menu.id = `${id}contextmenu`;
    menu.dataset.kxBindingProvider = 'none';
    menu.style.display = 'none';
    for (const group of groupsOfOwnMenu) {
      if (menu.firstElementChild) menu.append(document.createElement('kx-option'));
      menu.append(...group.map((action) => this.#commands.createEntry(action)));
    }
    root.append(menu);
    return menu;
  }
}

/** Shows dividers only between visible entries. */
function showDividers(menu: Element): void {
  let [isAfterEntry, divider]: [boolean, HTMLElement | undefined] = [false, undefined];
  for (const entry of menu.querySelectorAll('kx-option')) {
    if (!entry.hasAttribute('data-kx-command')) {
      entry.hidden = true;
      divider = entry;
    } else if (!entry.hidden) {
      if (divider && isAfterEntry) divider.hidden = false;
      isAfterEntry = true;
      divider = undefined;
    }
  }
}
