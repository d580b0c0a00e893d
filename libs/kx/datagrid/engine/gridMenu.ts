import '../../controls/menu/menu.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { isActionableElement } from '../../kernel/dom/keyboardFocus.ts';
import { setCommandState } from '../../widget/contextMenu/commands.ts';
import { MenuCommands } from '../../widget/contextMenu/menuCommands.ts';
import type { MenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { isInRange } from './cellRanges.ts';
import type { GridHost } from './host.ts';
import { type GridAction, GridCommands } from './menu/gridCommands.ts';
import type { GridPart } from './parts.ts';
import { type FoundItem, findItem } from './things.ts';
import './menu/icons.css';

const texts = {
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

type Command = keyof typeof texts;

const isCommand = (name: string): name is Command => name in texts;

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
const meanings: Partial<Record<Command, GridAction>> = { resizeColumn: 'resizeWidth', resizeRow: 'resizeHeight' };

const ownGroups: readonly (readonly GridAction[])[] = [
  ['sortColAsc', 'sortColDsc', 'sortRowAsc', 'sortRowDsc'],
  ['resizeWidth', 'resizeHeight', 'resizeFitToContent'],
  ['cutCells', 'copyCells', 'pasteCells', 'autoFill'],
  ['cut', 'paste'],
  ['discontiguousSelection'],
];

/** Context menu with the commands for a cell, header or label. The application can provide its own menu. */
export class GridMenu implements GridPart {
  #own: HTMLElementTagNameMap['kx-menu'] | undefined;
  readonly #commands: MenuCommands<Command>;
  readonly #offer: GridCommands;
  #actions: ReadonlyMap<Command, (event: Event) => void> = new Map();
  #ended = new AbortController().signal;

  constructor(private readonly host: GridHost) {
    const wordsOf = (command: Command) => host.translate(texts[command]);
    this.#commands = new MenuCommands('kx-datagrid-', { isCommand, wordsOf, groups, icons });
    this.#offer = new GridCommands(host);
  }

  attach(ended: AbortSignal): void {
    this.#ended = ended;
    ended.addEventListener('abort', () => this.#own?.remove());
  }

  /** The grid's own menu, created on first use. */
  get own(): HTMLElement {
    this.#own ??= this.#make();
    return this.#own;
  }

  /**
   * Called before a menu opens. Returns the cell, header or label that it is for. Undefined if there are no commands to
   * choose from.
   */
  prepare(menu: Element, event: Event, gesture: MenuGesture): FoundItem | undefined {
    const target = this.#find(event);
    if (!target) return undefined;
    const isOwn = menu === this.#own;
    if (!this.#makeActive(target, event)) return undefined;
    this.#actions = this.#offer.make(target);
    const entries = this.#commands.label(menu);
    for (const [entry, command] of entries) {
      // Users with a mouse or keyboard can hold a modifier key instead.
      const isMissing = isOwn && command === 'discontiguousSelection' && gesture !== 'touch';
      const actions = membersOf[command] ?? [command];
      const isPossible = !isMissing && actions.some((action) => this.#actionFor(action) !== undefined);
      setCommandState(entry, isOwn && !isPossible, !isPossible);
      if (command === 'discontiguousSelection') {
        this.#showOn(entry, this.host.parts.selection.isDiscontiguous);
      }
    }
    if (isOwn) showDividers(menu);
    const run = (command: Command, choice: Event) => this.#actionFor(command)?.(choice);
    this.#commands.follow(menu, run, this.#ended);
    return isOwn && [...entries.keys()].every(({ hidden }) => hidden) ? undefined : target;
  }

  /**
   * Returns the target of the menu. Undefined if it's a control in a cell, for which the browser may have its own menu.
   */
  #find({ target }: Event): FoundItem | undefined {
    const { current, element } = this.host.parts.active;
    const found = findItem(this.host, target) ?? (current && element && { thing: current, element });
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
  #makeActive({ thing }: FoundItem, event: Event): boolean {
    const { active, selection } = this.host.parts;
    const isSelected = thing.type === 'cell' && selection.ranges.some((range) => isInRange(thing, range));
    if (isSelected) return true;
    if (!active.goTo(thing, event)) return false;
    if (thing.type === 'cell') selection.select(thing, { event });
    return true;
  }

  #actionFor(command: Command) {
    return this.#actions.get(meanings[command] ?? command);
  }

  #showOn(entry: HTMLElement, isOn: boolean): void {
    if (entry.localName === 'li') {
      // Plain lists have no slot for an icon.
      const words = isOn ? 'labelDisableNonContiguous' : 'labelEnableNonContiguous';
      this.#commands.setTemporaryLabel(entry, this.host.translate(words));
      return;
    }
    const known = entry.querySelector('[slot="endIcon"]');
    if (known || !isOn) {
      known?.toggleAttribute('hidden', !isOn);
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
    for (const group of ownGroups) {
      if (menu.firstElementChild) menu.append(document.createElement('kx-option'));
      menu.append(...group.map((action) => this.#commands.make(action)));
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
