/*
 * Shows a table's loading, failure, row limit and empty states, either as extra rows in the body
 * or as a cover laid over the root. `attach` has to run first, because it hides the cover and puts
 * it into the root. Methods for passing states return a function that undoes just what that call
 * showed, while the limit and empty rows stay in fields until a later call replaces or removes
 * them. Starting to load, or showing a new failure, first removes the previous failure row. A cell
 * spanning the full width holds the content of each such row.
 */
import { LatestRequest } from '../../kernel/latestRequest.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { StatusPart } from '../parts.ts';

/** Number of skeleton rows that are shown while more rows are loading. */
const loadingSkeletonCount = 3;
/**
 * Height in pixels assumed for one skeleton when counting how many fill the cover, and also the
 * least height of a cover with skeletons.
 */
const skeletonHeight = 44;
/** Height between header and footer, in pixels, up to which the loading icon covers the whole table. */
const minIconHeight = 40;

function make<Tag extends 'div' | 'tr' | 'td' | 'span'>(tag: Tag, className: string): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  element.className = className;
  return element;
}

/**
 * The skeleton class sits on the inner element, because `fadeIn` searches only the descendants of
 * the element it gets.
 */
function makeSkeletons(count: number): readonly HTMLElement[] {
  return Array.from({ length: count }, () => {
    const row = make('div', 'kx-table-skeleton-row');
    row.append(make('div', tableClass.skeleton));
    return row;
  });
}

/** Fades in the skeletons of an element, and then lets them pulse. */
function fadeIn(element: HTMLElement): void {
  const { skeleton, skeletonFadeIn, skeletonPulse } = tableClass;
  element.classList.add(skeletonFadeIn);
  const end = () => {
    element.classList.remove(skeletonFadeIn);
    for (const each of element.querySelectorAll(`.${skeleton}`)) each.classList.add(skeletonPulse);
  };
  // `animationend` bubbles, so the first animation that ends on the element or inside it starts
  // the pulse for all its skeletons.
  element.addEventListener('animationend', end, { once: true });
}

/** Shows that rows are loading, that there are none, or that they couldn't be loaded. */
export class TableStatus implements StatusPart {
  readonly #overlay = make('div', tableClass.statusMessage);
  #failureRow: HTMLElement | undefined;
  #limitRow: HTMLElement | undefined;
  /**
   * Limit that was passed last, so that `showLimit` leaves the row alone while the number stays
   * the same.
   */
  #maxCount: number | undefined;
  emptyRow: HTMLTableRowElement | undefined;

  constructor(private readonly host: TableHost) {}

  attach(ended: AbortSignal): void {
    this.#overlay.hidden = true;
    this.host.root.append(this.#overlay);
    ended.addEventListener('abort', () => this.#overlay.remove());
  }

  get isEmptyShown(): boolean {
    return this.emptyRow !== undefined;
  }

  /** Only the latest call of `showLoading` may hide the indicator. */
  readonly #latestLoading = new LatestRequest();

  /**
   * With `keepsRows`, the table is only marked as busy and no cover appears. The caller must call
   * the returned function when loading ends, whether it succeeded or not, or the table stays busy.
   */
  showLoading(keepsRows: boolean): () => void {
    const { table, theme } = this.host;
    const isLatest = this.#latestLoading.start();
    this.#removeFailure();
    table.ariaBusy = 'true';
    const cover = () => {
      // Has to come before `place`, which returns at once while the cover is hidden.
      this.#overlay.hidden = false;
      this.place();
    };
    // Loading that ends within the delay never shows the cover, which avoids a flicker.
    const timer = keepsRows ? undefined : setTimeout(cover, theme.showIndicatorDelay);
    return () => {
      // Comes before the check, since an outdated call must also not open the cover later.
      clearTimeout(timer);
      if (!isLatest()) return;
      this.#latestLoading.invalidate();
      table.ariaBusy = null;
      this.#overlay.hidden = true;
      // `place` keeps skeletons whose count still matches, so without emptying the cover the next
      // loading would show old ones that don't fade in.
      this.#overlay.replaceChildren();
    };
  }

  showLoadingMore(): () => void {
    const { theme, rows } = this.host;
    this.#removeFailure();
    const last = rows.at(rows.length - 1);
    // Without a last row there is nothing to insert after. The empty function spares callers a
    // check.
    if (theme.loadIndicator !== 'skeleton' || !last) return () => {};
    const row = make('tr', tableClass.fetchSkeletonRow);
    row.append(this.#makeWideCell(tableClass.skeletonCell, ...makeSkeletons(loadingSkeletonCount)));
    last.element.after(row);
    fadeIn(row);
    return () => row.remove();
  }

  showFailure(retry: () => void): () => void {
    const { host } = this;
    this.#removeFailure();
    this.hideEmpty();
    const message = make('span', 'kx-table-failure-text');
    message.textContent = host.translate(host.rows.length > 0 ? 'msgFetchFailed' : 'msgNothingFetched');
    const button = document.createElement('button');
    button.type = 'button';
    button.className = 'vkm-button vkm-button-outline';
    button.textContent = host.translate('labelRetry');
    button.addEventListener('click', (event) => {
      event.stopPropagation();
      // Removed before retrying, so that a row added by the retry isn't the one taken away here.
      this.#removeFailure();
      retry();
    });
    const row = make('tr', 'kx-table-failure-row');
    row.role = 'alert';
    const content = make('div', 'kx-table-message');
    content.append(message, button);
    if (host.frame.hasFooter) row.style.insetBlockEnd = `${host.frame.footer.offsetHeight}px`;
    row.append(this.#makeWideCell('', content));
    host.frame.body.append(row);
    this.#failureRow = row;
    return () => {
      // A later failure may have replaced this row, and then its own row must stay.
      if (this.#failureRow === row) this.#removeFailure();
    };
  }

  showLimit(maxCount: number | undefined): void {
    if (maxCount === this.#maxCount) return;
    this.#maxCount = maxCount;
    this.#limitRow?.remove();
    this.#limitRow = undefined;
    if (maxCount === undefined) return;
    const message = make('div', 'kx-table-message');
    message.textContent = this.host.translate('msgMaxCount', { maxCount });
    this.#limitRow = make('tr', 'kx-table-limit-row');
    this.#limitRow.role = 'status';
    this.#limitRow.append(this.#makeWideCell('', message));
    this.host.frame.body.append(this.#limitRow);
  }

  coverAddRow(): () => void {
    const { element } = this.host.parts.addRow;
    if (!element || this.host.theme.loadIndicator !== 'skeleton') return () => {};
    // `cells` is a live collection. The copy makes sure that exactly the cells hidden here are
    // shown again.
    const cells = [...element.cells];
    for (const cell of cells) cell.classList.add(tableClass.hiddenCell);
    const skeletons = makeSkeletons(1);
    const cover = this.#makeWideCell(tableClass.skeletonCell, ...skeletons);
    element.prepend(cover);
    for (const each of skeletons) fadeIn(each);
    return () => {
      cover.remove();
      for (const cell of cells) cell.classList.remove(tableClass.hiddenCell);
    };
  }

  showEmpty(): void {
    // The text may have changed.
    this.hideEmpty();
    const { host } = this;
    const template = host.slots.find('noData');
    const row = make('tr', template ? tableClass.noDataRow : tableClass.messageRow);
    const message = make('div', 'kx-table-message');
    const cell = this.#makeWideCell('', message);
    row.id = `${host.id}_noData`;
    row.append(cell);
    host.frame.body.append(row);
    this.emptyRow = row;
    host.table.classList.toggle(tableClass.noDataContainer, template !== undefined);
    // A template takes precedence over text. Without one, a table that has no provider yet says
    // that it is initializing, not that it has no data.
    if (template) message.append(...host.slots.draw(template, {}, host.frame.body));
    else if (host.parts.data.provider) message.textContent = host.read('emptyText') ?? host.translate('msgNoData');
    else message.textContent = host.translate('msgInitializing');
  }

  hideEmpty(): void {
    if (!this.emptyRow) return;
    this.host.slots.clean(this.emptyRow);
    this.emptyRow.remove();
    this.emptyRow = undefined;
    this.host.table.classList.remove(tableClass.noDataContainer);
  }

  place(): void {
    if (this.#overlay.hidden) return;
    const { frame, root, slots, theme, translate } = this.host;
    const bottomHeight = slots
      .get('bottom')
      .reduce((sum, each) => sum + (each instanceof HTMLElement ? each.offsetHeight : 0), 0);
    const header = frame.hasHeader ? frame.header.offsetHeight : 0;
    const footer = frame.hasFooter ? frame.footer.offsetHeight : 0;
    // Can be zero or negative in a low table, hence the lower bounds below.
    const height = root.clientHeight - header - footer - bottomHeight;
    const hasSkeletons = theme.loadIndicator === 'skeleton';
    const coversTable = !hasSkeletons && height <= minIconHeight;
    this.#overlay.style.insetBlockStart = `${coversTable ? 0 : header}px`;
    this.#overlay.style.blockSize = `${coversTable ? root.clientHeight : Math.max(height, skeletonHeight)}px`;
    if (hasSkeletons) {
      // Rounds up so that no gap is left: a height of 360 gives 360 / 44 = 8.2, so 9 skeletons.
      const count = Math.max(1, Math.ceil(height / skeletonHeight));
      // Keeps the existing skeletons so that a mere change of size doesn't restart their
      // animation.
      if (this.#overlay.childElementCount === count) return;
      this.#overlay.replaceChildren(...makeSkeletons(count));
      fadeIn(this.#overlay);
      return;
    }
    const icon = make('div', `kx-icon ${tableClass.loadingIcon}`);
    icon.role = 'img';
    icon.ariaLabel = translate('msgFetchingData');
    this.#overlay.replaceChildren(icon);
  }

  #removeFailure(): void {
    // Otherwise keyboard users would have to start over at the top of the page.
    if (this.#failureRow?.contains(document.activeElement)) this.host.parts.active.focus();
    // Must follow the focus check, because a removed element loses focus and could no longer be
    // recognized as active.
    this.#failureRow?.remove();
    this.#failureRow = undefined;
  }

  #makeWideCell(className: string, ...content: readonly Node[]): HTMLTableCellElement {
    const { columns, hasSelectorColumn } = this.host;
    const cell = make('td', className);
    // Four columns and a selector column give 5. A table without columns still gets 1, the
    // smallest valid span.
    cell.colSpan = Math.max(1, columns.all.length + (hasSelectorColumn ? 1 : 0));
    cell.append(...content);
    return cell;
  }
}
