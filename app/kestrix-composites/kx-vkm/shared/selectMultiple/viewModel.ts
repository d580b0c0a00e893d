/*
 * Lets the user tick several rows of a data provider in a popup, and shows the chosen ones as
 * chips. The rows are read on connection and again when `data` changes; chips, search and options
 * all derive from that one list. The choice itself is kept only in the `value` property, which
 * `choose` replaces with a new set after each change by the user.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import type { DataProvider } from 'kxs/kxdataprovider';
import { observable } from 'kxs/kxobservable';
import { ModalPopup } from '../../../../dialogs/modalPopup.ts';
import { type ControlEvent, isByUser } from '../field/index.ts';
import { translate } from '../translate.ts';
import { type Row, readRows } from './readRows.ts';

export interface SelectMultipleProperties {
  /** The keys of the chosen rows, in the order in which they were chosen. Null for none. */
  value?: ReadonlySet<unknown> | null;
  readonly data?: DataProvider | null;
  readonly itemText?: string;
  readonly labelEdge?: 'inside';
  readonly labelHint?: string;
  readonly describedBy?: string;
  readonly disabled?: boolean;
}

/** More rows than that are searched, not read. */
const mostToRead = 8;

/** Shows what is chosen in a field, and the list to tick it in over the whole screen. */
export class SelectMultipleViewModel implements ViewModel<SelectMultipleProperties> {
  readonly translate = translate;
  readonly isOpen = observable(false);
  readonly searchText = observable('');
  readonly #rows = observable<readonly Row[]>([]);
  #popup: ModalPopup | undefined;
  /**
   * Number of reads started so far. It tells a read whether a later one has overtaken it.
   */
  #readings = 0;

  constructor(private readonly context: ViewModelContext<SelectMultipleProperties>) {}

  get chosen(): readonly unknown[] {
    return [...(this.context.properties.value ?? [])];
  }

  get chips(): readonly string[] {
    // Shows the key itself while the rows are still being read, or if no row has that key.
    return this.chosen.map((key) => this.#rows.value.find((row) => row.key === key)?.label ?? String(key));
  }

  get hasSearch(): boolean {
    return this.#rows.value.length > mostToRead;
  }

  get options(): DataProvider {
    return new ArrayDataProvider(this.#found, { keyAttributes: 'key' });
  }

  connected(): void {
    const panel = this.context.element.querySelector<HTMLElement>('.kx-vkm-ticks');
    if (panel) {
      this.#popup = new ModalPopup(panel, {
        focusSelector: 'input[type=checkbox]',
        canLeave: () => true,
        leave: this.close,
        // Clearing the search here makes the next opening start with all rows.
        closed: () => {
          this.isOpen.value = false;
          this.searchText.value = '';
        },
      });
    }
    void this.#read();
  }

  disconnected(): void {
    this.#popup?.destroy();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'data') void this.#read();
  }

  readonly open = (): void => {
    this.isOpen.value = true;
    this.#popup?.show();
  };

  readonly close = (): void => this.#popup?.hide();

  search({ detail }: ControlEvent<string>): void {
    this.searchText.value = detail.value ?? '';
  }

  /** Of what the search hides, nothing changes. */
  choose(event: ControlEvent<readonly unknown[]>): void {
    if (!isByUser(event)) return;
    const ticked = event.detail.value;
    const before = this.chosen;
    // Starts with all chosen keys and drops those in the visible list, so keys without a loaded
    // row count as hidden too. Example: a, b and c are chosen, and the search shows b, c and d. If
    // the user unticks b, `ticked` is [c], `hidden` is {a}, and a and c remain.
    const hidden = new Set(before);
    for (const { key } of this.#found) hidden.delete(key);
    const kept = before.filter((key) => hidden.has(key) || ticked.includes(key));
    // A set keeps the order of insertion, so earlier choices stay in place and newly ticked keys
    // go to the end.
    const next = new Set([...kept, ...ticked]);
    this.context.properties.value = next.size > 0 ? next : null;
  }

  get #found(): readonly Row[] {
    const text = this.searchText.value.trim().toLocaleLowerCase();
    // An empty search text is part of every label, so it keeps all rows.
    return this.#rows.value.filter(({ label }) => label.toLocaleLowerCase().includes(text));
  }

  async #read(): Promise<void> {
    const reading = ++this.#readings;
    const { data, itemText } = this.context.properties;
    const rows = await readRows(data, itemText);
    // Drops the rows of an overtaken read, or a slow answer for the old `data` could replace the
    // newer list.
    if (reading === this.#readings) this.#rows.value = rows;
  }
}
