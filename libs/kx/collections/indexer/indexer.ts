/*
 * Shows the sections of a list as a vertical strip that users can click, scrub over or walk
 * through by keyboard, and tells the data model where to jump. New data, a resize or a refresh
 * rebuilds all items, which the input handlers share together with the current item. Clicks, keys
 * and scrubbing end in the same step, which marks an item and then calls the model. Rebuilding
 * only marks an item, so it doesn't make the list jump.
 */
import type { ElementOf } from '../../elements/element.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/resize/resizeListeners.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { BaseComponent, type SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { attachGestures, detachGestures } from '../../widget/gestures/elementGestures.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { isArrowDownKeyEvent, isArrowUpKeyEvent, isEndKeyEvent, isHomeKeyEvent } from '../common/keyPredicates.ts';
import { type IndexerOptions, kxIndexer } from './indexerOptions.ts';
import { Scrub, type ScrubbedItem } from './scrub.ts';
import { fillStrip, type IndexerSection, labelOf } from './strip.ts';
import './indexer.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-indexer': ElementOf<typeof kxIndexer, Indexer>;
  }
}

/**
 * A strip of letters or other sections next to a long list, for jumping to them. For screen reader users, it's a
 * slider.
 */
export class Indexer extends BaseComponent<IndexerOptions> {
  static override readonly widgetName: string = 'kxIndexer';
  static override readonly defaults: object = kxIndexer.defaults;

  /**
   * In the order of display, with the item for other entries last. An item's index is also the
   * slider's value.
   */
  #items: readonly ScrubbedItem[] = [];
  #current: ScrubbedItem | undefined;
  /**
   * The items are passed as a function because each rebuild replaces the array.
   */
  readonly #scrub = new Scrub(
    this.element,
    () => this.#items,
    (item, section) => this.#select(item, section),
  );

  /** Call this after sections were added or removed. */
  override refresh(): void {
    super.refresh();
    this.#updateStrip();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    // If there was no room for the section, this returns the separator that includes it.
    if (locator?.subId !== 'kx-indexer-section') return super.getNodeBySubId(locator);
    return this.#find(locator.section)?.element ?? null;
  }

  protected override _SaveAttributes(element: HTMLElement): void {
    if (!this.host) this._SaveAllAttributes(element);
  }

  protected override _RestoreAttributes(): void {
    this._RestoreAllAttributes();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    // The signal is passed to the listeners below, which are removed when it aborts. No other
    // method has to remove them.
    const { element, ended: signal } = this;
    this.uniqueId();
    element.classList.add('kx-indexer', 'kx-component');
    element.role = 'slider';
    element.ariaOrientation = 'vertical';
    element.tabIndex = 0;
    this.#scrub.listen(signal);
    element.addEventListener('click', ({ target }) => this.#handleClick(target), { signal });
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
    this._focusable({ element, applyHighlight: true });
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    attachGestures(this.element, { pan: 'vertical', touchAction: 'none' });
    addResizeListener(this.element, this.#handleResize, 50, true);
    this.#updateStrip();
  }

  protected override _ReleaseResources(): void {
    removeResizeListener(this.element, this.#handleResize);
    detachGestures(this.element);
    super._ReleaseResources();
  }

  override destroy(): void {
    super.destroy();
    this.element.replaceChildren();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, value, flags);
    if (name === 'data') this.#updateStrip();
  }

  /**
   * A field rather than a method, so that removing the listener passes the same function as adding
   * it.
   */
  readonly #handleResize = (): void => this.#updateStrip();

  /** Shows as many sections as there is room for. */
  #updateStrip(): void {
    const { element } = this;
    const model = this.option('data');
    const sections = model?.getIndexableSections() ?? [];
    // The items are about to be replaced, so the current one is remembered by its section and
    // looked up again at the end.
    const current = this.#current?.section;
    this.#items = [];
    this.#current = undefined;
    element.replaceChildren();
    // Removed before measuring, so that styles for the shortened strip can't influence how many
    // items seem to fit.
    this._getRootElement().classList.remove('kx-indexer-abbr');
    // Without sections, the strip must not be reachable by keyboard either.
    element.hidden = !model || sections.length === 0;
    if (!model || element.hidden) return;
    // This item comes first because its height is needed to find out how many items fit. For
    // example, 190 pixels and a height of 12 give a capacity of 15. The minimum of 1 avoids a
    // division by zero while the item has no height.
    const others = this.#createItem(model.SECTION_OTHERS, this.getTranslatedString('indexerOthers'));
    others.element.dataset.others = 'true';
    element.append(others.element);
    const capacity = Math.floor(element.clientHeight / Math.max(1, others.element.offsetHeight));
    const emptySections = model.getMissingSections?.() ?? [];
    const isEmptySection = (section: IndexerSection) => emptySections.some((each) => equals(each, section));
    const items = fillStrip(sections, capacity).map((item) => {
      const included = item.kind === 'between' ? item.sections : [];
      // A separator stands for its first section when it's clicked or reached by keyboard. Only
      // scrubbing can choose the others.
      const section = item.kind === 'section' ? item.section : item.sections[0];
      const stripItem = this.#createItem(section ?? '', item.kind === 'section' ? labelOf(item.section) : '', included);
      // A separator counts as empty only if all of its sections are. Empty items look disabled and
      // are announced as such, but can still be selected.
      const isEmpty = item.kind === 'between' ? item.sections.every(isEmptySection) : isEmptySection(item.section);
      stripItem.element.classList.toggle('kx-disabled', isEmpty);
      return stripItem;
    });
    others.element.before(...items.map((item) => item.element));
    this._getRootElement().classList.toggle(
      'kx-indexer-abbr',
      items.some((item) => item.sections.length > 0),
    );
    this.#items = [...items, others];
    element.ariaValueMin = '0';
    // The values count from 0, and the item for other entries comes after all of `items`. With 26
    // letters, its value is 26.
    element.ariaValueMax = `${items.length}`;
    // Falls back to the first item if the former section is gone or there was none.
    this.#markCurrent(this.#find(current) ?? this.#items[0]);
  }

  /** Returns the item of a section, or the separator that includes it. */
  #find(sectionToFind: unknown): ScrubbedItem | undefined {
    return this.#items.find(({ section, sections }) =>
      [section, ...sections].some((each) => equals(each, sectionToFind)),
    );
  }

  #createItem(section: IndexerSection, label: string, sections: readonly IndexerSection[] = []): ScrubbedItem {
    const element = document.createElement('li');
    element.role = 'presentation';
    element.className = sections.length > 0 ? 'kx-indexer-between' : 'kx-indexer-section';
    element.textContent = label;
    return { element, section, sections };
  }

  #handleKey(event: KeyboardEvent): void {
    const { key } = event;
    // Without a current item this is -1, so both arrow keys lead to the first item. At the ends,
    // the arrows stay on the first or last item instead of wrapping around.
    const at = this.#current ? this.#items.indexOf(this.#current) : -1;
    let next: ScrubbedItem | undefined;
    if (isArrowUpKeyEvent(key)) next = this.#items[Math.max(at - 1, 0)];
    else if (isArrowDownKeyEvent(key)) next = this.#items[at + 1] ?? this.#items.at(-1);
    else if (isHomeKeyEvent(key)) next = this.#items[0];
    else if (isEndKeyEvent(key)) next = this.#items.at(-1);
    // Other keys keep their default action. For the handled ones it's prevented, or the page could
    // scroll as well.
    if (!next) return;
    event.preventDefault();
    this.#select(next, next.section);
  }

  #handleClick(target: EventTarget | null): void {
    // Clicks on the strip itself, outside its items, match nothing and are ignored.
    const item = this.#items.find(({ element }) => element === target);
    if (item) this.#select(item, item.section);
  }

  /**
   * The section is passed separately because a separator includes several. While scrubbing over B
   * to D, the marked item stays the same, but the model gets the section under the pointer.
   */
  #select(item: ScrubbedItem, section: IndexerSection): void {
    this.#markCurrent(item);
    this.option('data')?.setSection(section);
  }

  /**
   * Must run after `#items` was set, since the slider's value is the item's index there.
   */
  #markCurrent(item: ScrubbedItem | undefined): void {
    this.#current?.element.classList.remove('kx-indexer-current');
    this.#current = item;
    if (!item) return;
    item.element.classList.add('kx-indexer-current');
    this.element.ariaValueText = this.#describe(item);
    this.element.ariaValueNow = `${this.#items.indexOf(item)}`;
  }

  #describe({ element, section, sections }: ScrubbedItem): string {
    const [first, last] = [sections[0], sections.at(-1)];
    let text = element.dataset.others ? this.getTranslatedString('ariaOthersLabel') : labelOf(section);
    // Only separators have included sections. One for B, C and D is described by its ends, as
    // "Between B and D".
    if (first !== undefined && last !== undefined) {
      text = this.getTranslatedString('ariaInBetweenText', { first: labelOf(first), second: labelOf(last) });
    }
    const isEmpty = element.classList.contains('kx-disabled');
    return isEmpty ? `${text}. ${this.getTranslatedString('ariaDisabledLabel')}` : text;
  }
}

defineWidget(kxIndexer, Indexer);
