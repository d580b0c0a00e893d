import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { isRecord } from '../../providers/values.ts';

/** Text that the table or grid announces when the user moves to a row, or asks for the current position. */
export interface AccessibleContext {
  readonly context: string;
  readonly state: string;
  readonly ancestors: readonly { readonly key: unknown; readonly label: string }[];
}

/** The table or grid that contains the rows. */
export interface RowsHost {
  widget(): HTMLElement;
  /** Null outside of its rows. */
  getContextByNode(node: Node): object | null;
  getCurrentRow?(): { readonly rowKey?: unknown } | null | undefined;
  _setAccessibleContext?(context: AccessibleContext): void;
  /** Tells the user that rows couldn't be loaded, and offers a retry. Returns a function that removes the message. */
  _showFailure?(retry: () => void): () => void;
}

export interface RowListener {
  onKey(event: KeyboardEvent): void;
  /** Called when the user moves to this row from another one. */
  onEnter(): void;
}

/** Contexts of cells have `keys`, those of rows have `key` or `rowKey`. */
function rowKeyOf(context: unknown): unknown {
  if (!isRecord(context)) return undefined;
  return isRecord(context.keys) && 'row' in context.keys ? context.keys.row : (context.key ?? context.rowKey);
}

/** Grids report changes of the current cell, tables those of the current row. */
const changeEvents = [
  ['BeforeCurrentCell', 'currentCell', 'previousCurrentCell'],
  ['BeforeCurrentRow', 'currentRow', 'previousCurrentRow'],
] as const;

/** Listens once for all rows of a table or grid, so that a key press costs the same for any number of rows. */
class HostRows {
  readonly #rows = new KeyMap<unknown, RowListener>();
  #listening: AbortController | undefined;

  constructor(readonly host: RowsHost) {}

  add(key: unknown, row: RowListener, end: AbortSignal): void {
    this.#rows.set(key, row);
    if (!this.#listening) this.#listen();
    end.addEventListener('abort', () => {
      // Another listener may have replaced this one.
      if (this.#rows.get(key) === row) this.#rows.delete(key);
      if (this.#rows.size > 0) return;
      this.#listening?.abort();
      this.#listening = undefined;
    });
  }

  #listen(): void {
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    const root = this.host.widget();
    root.addEventListener('keydown', (event) => this.#onKey(event), { capture: true, signal });
    for (const [name, current, previous] of changeEvents) {
      const listener = (event: Event) => {
        if (!(event instanceof CustomEvent) || !isRecord(event.detail)) return;
        this.#onMove(rowKeyOf(event.detail[current]), rowKeyOf(event.detail[previous]));
      };
      root.addEventListener(`kx${name}`, listener, { signal });
      // Plain widgets emit events with lower-case names.
      root.addEventListener(`kx${name.toLowerCase()}`, listener, { signal });
    }
  }

  #onKey(event: KeyboardEvent): void {
    if (!isMetaKeyPressed(event) || !(event.target instanceof Node)) return;
    const context = this.host.getContextByNode(event.target);
    const key = context ? rowKeyOf(context) : this.host.getCurrentRow?.()?.rowKey;
    this.#rows.get(key)?.onKey(event);
  }

  #onMove(to: unknown, from: unknown): void {
    const row = this.#rows.get(to);
    if (row && this.#rows.get(from) !== row) row.onEnter();
  }
}

const rowsByHost = new WeakMap<RowsHost, HostRows>();

export function listenInHost(host: RowsHost, key: unknown, row: RowListener, end: AbortSignal): void {
  const rows = rowsByHost.get(host) ?? new HostRows(host);
  rowsByHost.set(host, rows);
  rows.add(key, row, end);
}
