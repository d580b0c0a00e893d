import { toMilliseconds } from '../../kernel/animation/times.ts';
import { clickPressedItem } from '../../kernel/dom/clickPressedItem.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { FilterField } from '../kxselectbase/filterField.ts';
import { ListboxPopup, type ListboxPopupOptions } from '../listbox/listboxPopup.ts';
import { makeLiveRegion } from '../listbox/liveRegion.ts';
import { ListHeader } from './listHeader.ts';
import type { OptionItem } from './optionItem.ts';
import type { FoundOptions } from './optionSource.ts';
import { type ResultContent, ResultList } from './resultList.ts';
import '../../controls/progress/progressCircle.tsx';
import './choice.css';

export interface ChoiceDropdownOptions extends ListboxPopupOptions {
  readonly idSuffix: string;
  readonly isMultiple: boolean;
  /** The field. It keeps the focus unless the list has its own search field. */
  readonly input: HTMLElement;
  /** The search field of the list. Undefined if users search in the field itself. */
  readonly filter: FilterField | undefined;
  readonly getLabel: () => string | null;
  readonly translate: (key: string) => string;
  readonly choose: (item: OptionItem, event: Event) => void;
}

/** Applications and tests find the open list by this id. */
const openId = 'kx-listbox-drop';
const delayVariable = '--kx-private-core-global-loading-indicator-delay-duration';

/** The list of a choice field, with its messages and actions. */
export class ChoiceDropdown {
  readonly element = document.createElement('div');
  readonly results: ResultList;
  readonly #header: ListHeader | undefined;
  readonly #popup: ListboxPopup;
  readonly #liveRegion: HTMLElement;
  readonly #message = document.createElement('div');
  readonly #loader = document.createElement('div');
  #loadingTimer: ReturnType<typeof setTimeout> | undefined;
  #opened = new AbortController();

  constructor(private readonly options: ChoiceDropdownOptions) {
    const { element } = this;
    const { idSuffix, component, isMultiple, choose, filter, isFullScreen } = options;
    const onCurrentChange = (id: string | null) => this.#announceCurrent(id);
    this.results = new ResultList({ id: `kx-listbox-results-${idSuffix}`, isMultiple, choose, onCurrentChange });
    const header = component.querySelector('.kx-listbox-header');
    if (header) this.#header = new ListHeader(header, onCurrentChange);
    this.#message.className = 'kx-listbox-filter-message-box';
    this.#message.hidden = true;
    this.#loader.className = 'kx-listbox-loader-wrapper';
    element.className = 'kx-listbox-choice';
    element.dataset.kxContext = '';
    element.role = isFullScreen ? 'dialog' : 'presentation';
    if (isFullScreen) element.tabIndex = -1;
    if (filter) element.append(filter.element);
    if (this.#header) {
      element.append(this.#header.element);
      this.#header.element.addEventListener('click', () => options.dismiss('clickAway'));
    }
    element.append(this.#message, this.#loader, this.results.element);
    // Keeps the focus in the field, and the phone's keyboard open.
    if (!isFullScreen) {
      element.addEventListener('mousedown', (event) => {
        if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
      });
    }
    this.#liveRegion = makeLiveRegion(idSuffix);
    component.append(this.#liveRegion);
    this.#popup = new ListboxPopup(element, options);
    options.input.setAttribute('aria-controls', this.results.element.id);
  }

  get isOpen(): boolean {
    return this.#popup.isOpen;
  }

  /** Moves to the next or previous option or action. After the last one, it starts again at the first. */
  move(step: 1 | -1): void {
    const parts = this.#header ? [this.#header, this.results] : [this.results];
    const index = parts.findIndex(({ hasCurrent }) => hasCurrent);
    const isFound = index >= 0;
    const ordered = step > 0 ? parts : parts.toReversed();
    const start = isFound ? ordered.indexOf(parts[index] ?? this.results) : 0;
    // Tries the current part again at the end, because moving can also wrap around inside it.
    const cycle = [...ordered.slice(start), ...ordered.slice(0, start + 1)];
    cycle.some((part) => part.move(step));
  }

  /** Presses the current action. Returns false if there is none. */
  pressAction(): boolean {
    if (!this.#header?.hasCurrent) return false;
    this.#header.press();
    return true;
  }

  /** Replaces the options in the list with the found ones. */
  show(found: FoundOptions, content: Omit<ResultContent, 'items'>): void {
    const { items } = found;
    this.#endLoading();
    const isSameSearch = this.results.text === content.text;
    this.results.show({ items, ...content });
    const isEmpty = items.length === 0;
    // Otherwise the options would move under the user's pointer when their number changes.
    if (isEmpty || !isSameSearch) {
      this.#message.textContent = this.#describe(found);
      this.#message.hidden = this.#message.textContent === '';
    }
    this.results.element.hidden = isEmpty;
    this.#liveRegion.textContent = this.#message.textContent;
    this.open();
  }

  #describe({ items, hasMore, hasFailed }: FoundOptions): string {
    const { translate } = this.options;
    if (items.length === 0) return translate(hasFailed ? 'msgFetchFailed' : 'noMatchesFound');
    return hasMore ? translate('filterFurther') : '';
  }

  open(): void {
    if (this.isOpen) {
      this.#popup.updatePlace();
      return;
    }
    const label = this.options.getLabel();
    this.results.element.ariaLabel = label;
    if (this.#header) this.#header.element.ariaLabel = label;
    if (this.options.isFullScreen) this.element.ariaLabel = label;
    document.getElementById(openId)?.removeAttribute('id');
    this.element.id = openId;
    this.#popup.open();
    this.#opened.abort();
    this.#opened = new AbortController();
    this.#followPresses(this.#opened.signal);
    this.options.input.ariaExpanded = 'true';
    this.options.component.classList.add('kx-listbox-dropdown-open');
    // Focuses the list instead of its search field. Otherwise the keyboard would cover the options.
    if (this.options.isFullScreen) this.element.focus({ preventScroll: true });
  }

  close(): void {
    this.#opened.abort();
    this.#endLoading();
    const { component, input } = this.options;
    component.classList.remove('kx-listbox-dropdown-open');
    input.ariaExpanded = 'false';
    this.results.clear();
    this.#header?.clearCurrent();
    this.results.element.ariaLabel = null;
    this.#liveRegion.textContent = '';
    if (this.element.id === openId) this.element.removeAttribute('id');
    if (this.isOpen) this.#popup.close();
  }

  /** Makes sure that a press chooses the pressed option, even if the list is redrawn before the user releases it. */
  #followPresses(signal: AbortSignal): void {
    const { results } = this;
    const items = {
      findKey: (target: EventTarget | null) => (target instanceof Node ? results.findItem(target) : undefined),
      findElement: ({ value }: OptionItem) => results.findElement(value),
      getDrawn: () => results.getDrawn(),
    };
    clickPressedItem(results.element, items, signal);
  }

  /** Shows a progress circle if the options don't arrive soon. */
  showLoading(): void {
    const [delay = ''] = ThemeUtils.getCachedCSSVarValues([delayVariable]);
    clearTimeout(this.#loadingTimer);
    this.#loadingTimer = setTimeout(() => {
      const circle = document.createElement('kx-progress-circle');
      circle.className = 'kx-listbox-loading-progress-circle';
      circle.dataset.kxInternal = '';
      circle.dataset.kxBindingProvider = 'none';
      Object.assign(circle, { value: -1, size: 'sm' });
      circle.ariaLabel = this.options.translate('loading');
      this.#loader.replaceChildren(circle);
      this.open();
    }, toMilliseconds(delay));
  }

  #endLoading(): void {
    clearTimeout(this.#loadingTimer);
    this.#loader.replaceChildren();
  }

  /** Tells screen readers which option is current. The focus can be in the field or in the list's search field. */
  #announceCurrent(id: string | null): void {
    const { input, filter } = this.options;
    for (const element of [input, filter?.element.querySelector('input')]) {
      if (id) element?.setAttribute('aria-activedescendant', id);
      else element?.removeAttribute('aria-activedescendant');
    }
  }
}
