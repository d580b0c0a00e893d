/*
 * Shows a set of colors as a single-selection list and makes the chosen one the value of a form
 * field. The `palette` option is turned into rows with numeric ids, which feed a data source and
 * an inner ListView, and a selection in that list is translated back into a color through the same
 * ids. A change of the look discards the inner list and builds another, while a new value just
 * updates its selection. The list comes with _SetupResources and goes with _ReleaseResources, so
 * code that uses it must cope with its absence. Adding and removing change the rows and the data
 * source first and write the `palette` option afterwards.
 */
import { ListView } from '../../collections/listview/listView.ts';
import type { ItemContext } from '../../collections/listview/listViewOptions.ts';
import { _labelledByUpdatedForSet } from '../../controls/label/labelledByUtils.ts';
import { type ElementOf, element } from '../../elements/element.ts';
import { list, object, record, string } from '../../elements/property.ts';
import { EditableValue } from '../../inputs/editableValue/editableValue.ts';
import {
  type ControlOptionsOf,
  fieldMethods,
  fieldProperties,
  fieldTranslations,
} from '../../inputs/editableValue/editableValueOptions.ts';
import { Context } from '../../kernel/busy/context.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import { Color } from '../../locale/color/color.ts';
import { ArrayTableDataSource } from '../../providers/older/arrayTableDataSource.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { createWidget, removeNode } from '../../widget/elementWidgets.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { describeSwatch, type PaletteLook, type Swatch, toLook } from './swatch.ts';
import './colorPalette.css';

/**
 * Declares the properties with their defaults. The option type and the static defaults of the
 * class are derived from it, so a new property is declared just here.
 */
const colorPalette = element(
  'kx-color-palette',
  {
    ...fieldProperties,
    value: object<Color>().writeback(),
    palette: list(object<Swatch>()).or([]).writeback(),
    /** "lg", "sm" or "xs". */
    swatchSize: string.or('lg'),
    /** "auto" shows labels if there is enough room, "off" hides them. */
    labelDisplay: string.or('auto'),
    /** "grid" or "list". */
    layout: string.or('grid'),
    translations: record({ ...fieldTranslations, labelNone: string }).or({}),
  },
  { methods: fieldMethods, events: ['kxAnimateStart', 'kxAnimateEnd'] },
);

export type ColorPaletteOptions = ControlOptionsOf<typeof colorPalette>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-color-palette': ElementOf<typeof colorPalette, ColorPalette>;
  }
}

/**
 * The id is the key by which the inner list knows a row. Swatches with equal color and label still
 * get different ids, so duplicates remain separate rows.
 */
interface Row extends Swatch {
  readonly id: number;
}

function make(tag: 'div' | 'span', className: string, ...children: readonly (Node | string)[]): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  element.append(...children);
  return element;
}

/**
 * Keeps the ids out of the `palette` option, which the application reads.
 */
const toSwatch = ({ id: _, ...swatch }: Row): Swatch => swatch;

const toSource = (rows: readonly Row[]) => new ArrayTableDataSource<Row>(rows, { idAttribute: 'id' });

/**
 * The color has to be a real Color instance, so an object with a color string is rejected.
 * #updateRows turns a rejected entry into black, whereas add ignores it.
 */
const isSwatch = (entry: unknown): entry is Swatch =>
  typeof entry === 'object' && entry !== null && 'color' in entry && entry.color instanceof Color;

/**
 * A missing, a null and an empty label count as equal, so switching between them doesn't rebuild
 * the list.
 */
const isSame = (one: Swatch, other: Swatch) =>
  compareValues(one.color, other.color) && (one.label ?? '') === (other.label ?? '');

/** A few colors from which the user chooses one. */
export class ColorPalette extends EditableValue<ColorPaletteOptions> {
  static override readonly widgetName: string = 'kxColorPalette';
  static override readonly defaults: object = colorPalette.defaults;

  readonly #container = document.createElement('div');
  /** Undefined while the palette isn't in the page. */
  #list: ListView | undefined;
  /**
   * Has to contain the same rows as #rows. The list is filled from this source, but keys and
   * indexes are looked up in #rows.
   */
  #source = toSource([]);
  #rows: readonly Row[] = [];
  /**
   * Isn't reset when the rows are replaced, so a key from an older list can't match a newer row.
   */
  #lastId = 0;
  /**
   * Kept apart from the list's selection, because it may be a color that no row has. Nothing is
   * selected then.
   */
  #displayValue: Color | null = null;
  #isReportPending = false;
  #lastLabelledBy = '';

  override destroy(): void {
    super.destroy();
    this.#container.remove();
  }

  /**
   * Adds a color, with or without a label. This isn't a method of the element: applications set its `palette` instead.
   */
  add(entry: Color | Swatch): void {
    const swatch = entry instanceof Color ? { color: entry } : entry;
    if (!isSwatch(swatch)) return;
    const [row] = this.#toRows([swatch]);
    if (!row) return;
    // Makes a new array, because the data source was built from an earlier one and is told about
    // the row separately.
    this.#rows = [...this.#rows, row];
    void this.#source.add(row);
    void this.#reportPalette();
  }

  /** Removes the color at an index, or the first color that equals the given one. */
  remove(entry: number | Color | Swatch): void {
    // A number isn't a swatch, so it passes through unchanged and serves as an index below. A
    // swatch is looked up by its color alone, whatever its label.
    const color = isSwatch(entry) ? entry.color : entry;
    // With the rows red, blue, red, removing red takes the first row, and removing 2 takes the
    // last.
    const row =
      typeof color === 'number' ? this.#rows[color] : this.#rows.find((each) => compareValues(each.color, color));
    if (!row) {
      // A wrong index is logged, but a color that isn't in the palette is ignored silently.
      if (typeof entry === 'number') {
        Logger.error(`Kestrix Color Palette (id='${this.element.id}'): Invalid index for remove (${entry})`);
      }
      return;
    }
    // Compares the row objects, not the colors, so another row with an equal color stays.
    this.#rows = this.#rows.filter((each) => each !== row);
    void this.#source.remove(row);
    void this.#reportPalette();
  }

  override _GetDefaultStyleClass(): string {
    return 'kx-colorpalette';
  }

  override GetFocusElement(): HTMLElement {
    return this.#list?.GetFocusElement() ?? this.element;
  }

  override _GetContentElement(): HTMLElement {
    return this.#list?.element ?? this.#container;
  }

  override _AriaRequiredUnsupported(): boolean {
    return true;
  }

  /** A color palette can't show a placeholder. */
  override _SetPlaceholder(): void {}

  protected override _ComponentCreate(): void {
    this.#container.className = 'kx-colorpalette-container kx-form-control-container';
    this.element.append(this.#container);
    // #makeList uses #source as it stands, so the rows have to be read before the list is first
    // made. The result doesn't matter here, as there is no list to replace.
    this.#updateRows();
    super._ComponentCreate();
    this.element.classList.add('kx-colorpalette', 'kx-component');
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#makeList();
  }

  protected override _ReleaseResources(): void {
    this.#dropList();
    super._ReleaseResources();
  }

  override _GetDisplayValue(): unknown {
    return this.#displayValue;
  }

  override _SetDisplayValue(value: unknown): void {
    // Anything but a Color, null included, clears the selection.
    this.#displayValue = value instanceof Color ? value : null;
    this.#showSelected();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    switch (name) {
      case 'palette':
        // A palette that equals the rows, such as one written by #reportPalette, leaves the list
        // and its focus alone.
        if (this.#updateRows()) this.#makeList();
        break;
      case 'swatchSize':
      // These options go into the list's display mode or into the markup of the swatches, both of
      // which are settled when the list is made. Hence a new list.
      case 'labelDisplay':
      case 'layout':
      case 'translations':
        this.#makeList();
        break;
      case 'disabled':
      case 'readOnly':
        this.#updateState();
        break;
      case 'labelledBy':
      case 'labelHint':
        this.#updateListLabel();
        break;
    }
  }

  protected override _setAriaLabelFromLabelHint(): void {
    super._setAriaLabelFromLabelHint();
    this.#updateListLabel();
  }

  /** Reads the colors set by the application. Returns whether they have changed. */
  #updateRows(): boolean {
    const entries: readonly unknown[] = this.option('palette') ?? [];
    // A bad entry is replaced rather than left out, so that the indexes taken by remove still
    // match the application's array.
    const swatches = entries.map((entry) => {
      if (isSwatch(entry)) return entry;
      const id = this.element.id;
      Logger.warn(
        `Kestrix Color Palette (id='${id}'): Substituting Color.BLACK for an object that is not an instance of Color`,
      );
      return { color: Color.BLACK };
    });
    // Compares position by position, so the same colors in another order count as a change.
    const isUnchanged = (swatch: Swatch, index: number) => {
      const row = this.#rows[index];
      return row !== undefined && isSame(row, swatch);
    };
    if (swatches.length === this.#rows.length && swatches.every(isUnchanged)) return false;
    // Every row gets a new id, and an existing list still has the old source. When this returns
    // true, the caller must therefore make a new list.
    this.#rows = this.#toRows(swatches);
    this.#source = toSource(this.#rows);
    return true;
  }

  #toRows(swatches: readonly Swatch[]): readonly Row[] {
    return swatches.map((swatch) => {
      this.#lastId += 1;
      return { ...swatch, id: this.#lastId };
    });
  }

  #dropList(): void {
    if (!this.#list) return;
    this.#list = undefined;
    // The children are copied into an array first, because the live collection shrinks while they
    // are being removed.
    for (const child of [...this.#container.children]) removeNode(child);
  }

  #makeList(): void {
    // Options may change while the palette is out of the page. Nothing is built then, and
    // _SetupResources calls this method later.
    if (this.resources.aborted) return;
    // Has to be asked before the old list is dropped, since removing a focused element takes the
    // focus away from it.
    const hadFocus = this.#container.contains(document.activeElement);
    this.#dropList();
    const element = document.createElement('ul');
    const look = this.#look;
    element.className = `kx-colorpalette-${look.layout}`;
    element.setAttribute('data-kx-context', '');
    element.setAttribute('data-kx-internal', '');
    this.#container.append(element);
    // The selection is worked out from #displayValue, so a rebuilt list shows the same choice as
    // the one before.
    this.#list = createWidget(ListView, element, {
      data: this.#source,
      display: look.layout === 'grid' ? 'card' : 'list',
      item: { renderer: ({ key }: ItemContext) => this.#draw(key) },
      selectionMode: 'single',
      selection: this.#selectedKeys,
      gridlines: { item: 'hidden' },
      translations: { msgNoData: '' },
      rootAttributes: { class: 'kx-colorpalette-listview-full' },
      optionChange: (event, { option, value, originalEvent }) => {
        // Changes of the inner list aren't changes of the palette.
        event.stopPropagation();
        // A selection without an original event was set by code and isn't taken for a choice of
        // the user.
        if (option === 'selection' && originalEvent instanceof Event) this.#choose(value, originalEvent);
      },
    });
    // The disabled state and the label aren't among the options above, so they are applied to each
    // new list separately.
    this.#updateState();
    // The remembered labels belonged to the previous list element. The new one has none yet, so
    // they mustn't be passed on as its former labels.
    this.#lastLabelledBy = '';
    this.#updateListLabel();
    if (hadFocus) this.#list.GetFocusElement().focus();
  }

  #draw(key: unknown): HTMLElement {
    // A key without a row is drawn as a black swatch instead of failing.
    const row = this.#rows.find(({ id }) => id === key) ?? { color: Color.BLACK };
    const look = this.#look;
    const { name, text, isNone } = describeSwatch(row, look, this.getTranslatedString('labelNone'));
    const swatch = make('div', 'kx-colorpalette-swatch');
    swatch.style.setProperty('--kx-colorpalette-color', String(row.color));
    // Without a visible label, the name is still available as a tooltip and as text for assistive
    // technology.
    if (text === undefined) swatch.title = name;
    const labelClass = text === undefined ? 'kx-helper-hidden-accessible' : 'kx-colorpalette-swatch-text';
    const entry = make(
      'div',
      `kx-colorpalette-swatch-entry kx-colorpalette-swatchsize-${look.size}`,
      make('div', 'kx-colorpalette-swatch-container', swatch),
      make('span', labelClass, text ?? name),
    );
    entry.classList.toggle('kx-colorpalette-swatch-none', isNone);
    entry.classList.toggle('kx-colorpalette-swatch-showlabel', text !== undefined);
    return entry;
  }

  get #look(): PaletteLook {
    return toLook({
      swatchSize: this.option('swatchSize'),
      layout: this.option('layout'),
      labelDisplay: this.option('labelDisplay'),
    });
  }

  get #selectedKeys(): readonly number[] {
    // Equal colors can't be told apart by value, so the first match wins: if the rows 4 and 7 are
    // both red, the value red selects [4].
    const row = this.#rows.find(({ color }) => compareValues(color, this.#displayValue));
    return row ? [row.id] : [];
  }

  #showSelected(): void {
    this.#list?.option('selection', this.#selectedKeys);
  }

  #choose(keys: unknown, event: Event): void {
    // An empty selection leaves the key undefined, so no row is found and the former selection is
    // restored. The same happens to any choice while the palette is read-only.
    const [key] = Array.isArray(keys) ? keys : [];
    const row = this.#rows.find(({ id }) => id === key);
    if (row && this.readOption('readOnly') !== true) {
      // Set before the event is handled, so that _GetDisplayValue already returns the new color
      // during the handling.
      this.#displayValue = row.color;
      this._HandleChangeEvent(event);
    } else {
      // Pressing the chosen color again doesn't deselect it.
      this.#showSelected();
    }
  }

  #updateState(): void {
    const isReadonly = this.readOption('readOnly') === true;
    this.element.classList.toggle('kx-read-only', isReadonly);
    // The list is told about the disabled state but not about the read-only one. A read-only list
    // still reports selections, which #choose then reverts.
    this.#list?.option('disabled', this.readOption('disabled') === true);
  }

  #updateListLabel(): void {
    const list = this.#list?.element;
    if (!list) return;
    const labels = this.readText('labelledBy');
    _labelledByUpdatedForSet.call(this, this.element.id, this.#lastLabelledBy, labels, [list]);
    this.#lastLabelledBy = labels;
    const labelId = this.host ? undefined : this._GetLabelElement()?.id;
    if (labelId) list.setAttribute('aria-labelledby', labelId);
    const isNamed = Boolean(labels || labelId);
    // A list that is named by label elements gets no text of its own. Otherwise the element's ARIA
    // label is used, or the label text if there is none.
    list.ariaLabel = isNamed ? null : (this.element.ariaLabel ?? this._GetLabelText());
  }

  /** Reports all added and removed colors at once, when the list is up to date. */
  async #reportPalette(): Promise<void> {
    // A call that is already waiting reads #rows when it ends and so covers this change too.
    if (this.#isReportPending) return;
    this.#isReportPending = true;
    const release = this._AddBusyState('the swatches');
    try {
      // Without a list nothing is awaited, and the option is written before add or remove returns.
      const list = this.#list?.element;
      if (list) await Context.getContext(list).getBusyContext().whenReady();
    } catch {
      Logger.error(`Kestrix Color Palette (id='${this.element.id}'): ListView timed out.`);
    } finally {
      // Cleared before the option is written, so that a change made in response starts a report of
      // its own.
      this.#isReportPending = false;
      release();
    }
    // Also reached after a timeout, because the rows have changed whether or not the list is
    // ready.
    this.writeOption('palette', this.#rows.map(toSwatch), { _context: { internalSet: true, writeback: true } });
  }
}

defineWidget(colorPalette, ColorPalette);
