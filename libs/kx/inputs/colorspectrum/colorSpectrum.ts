/*
 * Lets a user compose a color from an area for saturation and lightness and two sliders for hue
 * and opacity. Pointer, keys and sliders all lead to `#change`, which merges the new components,
 * builds a `Color` and reports it as the raw value. `#finish` then commits the choice or, without
 * an event, restores the value. `#isChoosing` spans that period and must be set before `#change`,
 * because `#finish` does nothing without it. Colors set from outside arrive in `_SetDisplayValue`,
 * which updates the components, the sliders and the marker.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { object, record, string } from '../../elements/property.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Color } from '../../locale/color/color.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { EditableValue } from '../editableValue/editableValue.ts';
import {
  type ControlOptionsOf,
  fieldMethods,
  fieldProperties,
  fieldTranslations,
} from '../editableValue/editableValueOptions.ts';
import { _getKxLabelAriaLabelledBy } from '../editableValue/labels.ts';
import { type Components, KeyAcceleration, pointForKey, toComponents, toPoint, toShade } from './spectrumModel.ts';
import '../slider/slider.ts';
import './colorSpectrum.css';

const colorSpectrum = element(
  'kx-color-spectrum',
  {
    ...fieldProperties,
    /** Any value that isn't a color is shown as black. */
    value: object<Color>().writeback(),
    /** The displayed color, including while the user is still choosing. */
    transientValue: object<Color>().readOnly().writeback(),
    translations: record({
      ...fieldTranslations,
      labelHue: string,
      labelOpacity: string,
      labelThumbDesc: string,
      labelShade: string,
    }).or({}),
  },
  { methods: fieldMethods, events: ['kxAnimateStart', 'kxAnimateEnd'] },
);

export type ColorSpectrumOptions = ControlOptionsOf<typeof colorSpectrum>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-color-spectrum': ElementOf<typeof colorSpectrum, ColorSpectrum>;
  }
}

/**
 * Links sub-ids to selectors and is searched in both directions. Two sliders with three parts each
 * add six entries, such as `kx-hue-slider-bar-value` for `.kx-colorspectrum-hue
 * .kx-slider-bar-value`.
 */
const parts: readonly (readonly [subId: string, selector: string])[] = [
  ['kx-spectrum', '.kx-colorspectrum-spectrum'],
  ['kx-spectrum-thumb', '.kx-colorspectrum-thumb'],
  ...(['hue', 'opacity'] as const).flatMap((slider) =>
    ['bar', 'bar-value', 'thumb'].map(
      (part) => [`kx-${slider}-slider-${part}`, `.kx-colorspectrum-${slider} .kx-slider-${part}`] as const,
    ),
  ),
];

/**
 * `max` and `step` use the unit of the color component: the hue goes up to 360 in steps of 1, the
 * opacity up to 1 in steps of 0.01.
 */
function makeSlider(name: string, max: number, step: number): HTMLElementTagNameMap['kx-slider'] {
  const slider = document.createElement('kx-slider');
  slider.className = `kx-colorspectrum-${name} kx-slider-color-picker`;
  slider.dataset.kxInternal = '';
  slider.dataset.kxBindingProvider = 'none';
  slider.setProperties({ max, step, type: 'single', labelEdge: 'none', displayOptions: { messages: 'none' } });
  return slider;
}

/** Lets users choose any color: an area with all shades of a hue, a slider for the hue and one for the opacity. */
export class ColorSpectrum extends EditableValue<ColorSpectrumOptions> {
  static override readonly widgetName: string = 'kxColorSpectrum';
  static override readonly defaults: object = colorSpectrum.defaults;

  readonly #container = document.createElement('div');
  readonly #area = document.createElement('div');
  readonly #thumb = document.createElement('div');
  readonly #description = document.createElement('div');
  readonly #hue = makeSlider('hue', 360, 1);
  readonly #opacity = makeSlider('opacity', 1, 0.01);
  readonly #keyAcceleration = new KeyAcceleration();
  /** Null while there is no color. The field then shows black, which must not become the value. */
  #displayedColor: Color | null = null;
  /** Keeps values that the color can't store. For example, black has no hue. */
  #components: Components = toComponents(Color.BLACK);
  #isChoosing = false;
  /**
   * Separate from `#isChoosing`, which is cleared when the control gets disabled although the
   * pointer may still be down. Until that pointer is done, no other press can start a drag.
   */
  #isDragging = false;

  override destroy(): void {
    super.destroy();
    this.#container.remove();
  }

  override _GetDefaultStyleClass(): string {
    return 'kx-colorspectrum';
  }

  override _GetContentElement(): HTMLElement {
    return this.#thumb;
  }

  override _AriaRequiredUnsupported(): boolean {
    return true;
  }

  /** A color spectrum can't show a placeholder. */
  override _SetPlaceholder(): void {}

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    // A null locator or an unknown sub-id finds no selector and is left to the base class.
    const selector = parts.find(([subId]) => subId === locator?.subId)?.[1];
    return selector ? this.#container.querySelector(selector) : super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // Only the part itself matches. A node inside a part isn't traced back to it here.
    const subId = node instanceof Element ? parts.find(([, selector]) => node.matches(selector))?.[0] : undefined;
    return subId ? { subId } : super.getSubIdByNode(node);
  }

  protected override _ComponentCreate(): void {
    const { ended: signal } = this;
    this.#container.className = 'kx-colorspectrum-container kx-form-control-container';
    this.#area.className = 'kx-colorspectrum-spectrum';
    this.#thumb.className = 'kx-colorspectrum-thumb';
    this.#thumb.role = 'slider';
    this.#description.className = 'kx-colorspectrum-thumb-description kx-helper-hidden-accessible';
    // Contains the widget's `uuid`, so that several spectrums on a page each refer to their own
    // description.
    this.#description.id = `${this.uuid}|description`;
    this.#description.textContent = this.getTranslatedString('labelThumbDesc');
    this.#thumb.setAttribute('aria-describedby', this.#description.id);
    this.#hue.setProperties({ orientation: 'vertical', labelHint: this.getTranslatedString('labelHue') });
    this.#opacity.classList.add('kx-colorspectrum-alpha');
    this.#opacity.setProperties({ labelHint: this.getTranslatedString('labelOpacity') });
    this.#area.append(this.#thumb);
    this.#container.append(this.#area, this.#description, this.#hue, this.#opacity);
    this.element.append(this.#container);
    super._ComponentCreate();
    this.element.classList.add('kx-colorspectrum', 'kx-component');
    this.#listenToSlider(this.#hue, (h) => ({ h }));
    this.#listenToSlider(this.#opacity, (a) => ({ a }));
    this.#area.addEventListener('pointerdown', (event) => this.#startDrag(event), { signal });
    this._focusable({ element: this.#thumb, applyHighlight: true });
    this.#thumb.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
    // A held key repeats `keydown`, so the value is committed on release and not at each step.
    this.#thumb.addEventListener('keyup', (event) => this.#finish(event), { signal });
    // Ends the choice when the focus moves, because another element then gets the "keyup" event.
    this.#thumb.addEventListener('focusout', (event) => this.#finish(event), { signal });
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    this.#updateState();
  }

  override _GetDisplayValue(): unknown {
    return this.#displayedColor;
  }

  override _SetDisplayValue(value: unknown): void {
    const color = value instanceof Color ? value : null;
    // Keeps the components if the same color comes back, because it may lack part of the user's
    // choice. For example, saturation 50 with lightness 0 gives black. When that black returns as
    // the value, the saturation stays 50 instead of being computed from the color. Without a
    // color, the components start again from black.
    if (!color || !compareValues(color, this.#displayedColor)) this.#components = toComponents(color ?? Color.BLACK);
    this.#displayedColor = color;
    this.#hue.value = this.#components.h;
    this.#opacity.value = this.#components.a;
    this.#show();
  }

  protected override _IsEditing(): boolean {
    return this.#isChoosing;
  }

  override _SetRawValue(_displayValue: unknown, event?: Event | null): void {
    // With a host element the color goes to `transientValue`, otherwise to `rawValue`. The color
    // comes from `#displayedColor`, not from the parameter, so the field must be up to date before
    // the call. If it is null, black is written, while `_GetDisplayValue` still returns null.
    this.writeOption(this.host ? 'transientValue' : 'rawValue', this.#displayedColor ?? Color.BLACK, {
      _context: { originalEvent: event ?? undefined, internalSet: true, writeback: true, readOnly: true },
    });
  }

  protected override _setAriaLabelFromLabelHint(): void {
    super._setAriaLabelFromLabelHint();
    this.#nameThumb();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (!['disabled', 'readOnly', 'labelledBy', 'labelHint'].includes(name)) return;
    this.#updateState();
    // Discards an unfinished choice, because the control can't be edited any more.
    if (!this.#isChoosing || this._IsEditable()) return;
    // Cleared before the refresh, during which `_IsEditing` would otherwise still report a choice
    // in progress.
    this.#isChoosing = false;
    this.#restoreValue();
  }

  /**
   * Measured at each use, because the area can change its size between two events.
   */
  get #size(): { readonly width: number; readonly height: number } {
    const { clientWidth: width, clientHeight: height } = this.#area;
    return { width, height };
  }

  /**
   * Connects a slider to one component: `toChange` turns a hue of 120 into `{ h: 120 }`. Transient
   * changes update the color while the slider moves, and the final change ends the choice.
   */
  #listenToSlider(slider: HTMLElementTagNameMap['kx-slider'], toChange: (value: number) => Partial<Components>): void {
    const handleChange = (event: Event) => {
      const { value, originalEvent } = event instanceof CustomEvent ? event.detail : {};
      // Without an original event, the slider has only followed the color.
      if (!(originalEvent instanceof Event) || typeof value !== 'number') return;
      // The value isn't applied again here, since the transient changes have already built the
      // color.
      if (event.type === 'valueChanged') {
        this.#finish(originalEvent);
        return;
      }
      this.#isChoosing = true;
      this.#change(toChange(value), originalEvent);
    };
    for (const type of ['transientValueChanged', 'valueChanged']) {
      slider.addEventListener(type, handleChange, { signal: this.ended });
    }
    // Restores the color when a press has turned into scrolling. The slider has already returned to its previous
    // position.
    slider.addEventListener('pointercancel', () => this.#finish(), { signal: this.ended });
  }

  #updateState(): void {
    const isDisabled = this.readOption('disabled') === true;
    const isReadonly = this.readOption('readOnly') === true;
    this.element.classList.toggle('kx-read-only', isReadonly);
    this.#thumb.ariaDisabled = isDisabled ? 'true' : null;
    this.#thumb.ariaReadOnly = isReadonly ? 'true' : null;
    // A `div` without `tabindex` can't be focused, which takes the disabled thumb out of the tab
    // order. A read-only thumb stays reachable.
    if (isDisabled) this.#thumb.removeAttribute('tabindex');
    else this.#thumb.tabIndex = 0;
    for (const slider of [this.#hue, this.#opacity])
      slider.setProperties({ disabled: isDisabled, readonly: isReadonly });
    this.#nameThumb();
  }

  #nameThumb(): void {
    const labels = this.host ? _getKxLabelAriaLabelledBy(this.readText('labelledBy')) : this._GetLabelElement()?.id;
    if (labels) this.#thumb.setAttribute('aria-labelledby', labels);
    else this.#thumb.removeAttribute('aria-labelledby');
    // `aria-labelledby` takes precedence over `aria-label`, so the thumb gets only one of them.
    // Without a label to refer to, the element's own `aria-label` is used, then the label text.
    this.#thumb.ariaLabel = labels ? null : (this.element.ariaLabel ?? this._GetLabelText());
  }

  #show(): void {
    const { h, s, l, a } = this.#components;
    const { style } = this.#container;
    style.setProperty('--kx-colorspectrum-hue', String(h));
    style.setProperty('--kx-colorspectrum-saturation', `${s}%`);
    style.setProperty('--kx-colorspectrum-lightness', `${l}%`);
    // A slider has a single number, for which the lightness is used. The text adds the rest:
    // saturation 50, lightness 0 and opacity 1 give the number 0 and a text made from 50, 0 and
    // 100.
    this.#thumb.ariaValueNow = String(Math.round(l));
    const [saturation, lightness, opacity] = [s, l, a * 100].map(Math.round);
    this.#thumb.ariaValueText = this.getTranslatedString('labelShade', { saturation, lightness, opacity });
  }

  /**
   * Components that aren't in `change` keep their values, so a new hue leaves saturation,
   * lightness and opacity alone. `#displayedColor` has to be set before `_SetRawValue`, which
   * reads that field.
   */
  #change(change: Partial<Components>, event: Event): void {
    this.#components = { ...this.#components, ...change };
    this.#displayedColor = new Color(this.#components);
    this.#show();
    this._SetRawValue(this.#displayedColor, event);
  }

  #startDrag(event: PointerEvent): void {
    // A `button` of 0 is the primary mouse button or the contact of a finger or pen.
    if (event.button !== 0 || this.#isDragging || !this._IsEditable()) return;
    // Scrolling would shift the area below a pointer that stays in place, and the area is measured
    // next.
    this.#thumb.focus({ preventScroll: true });
    this.#isDragging = true;
    // The color follows the pointer, even if the field moves in the meantime.
    let { left, top } = this.#area.getBoundingClientRect();
    // A press on the thumb must not make it jump to the pointer, so the origin is shifted by their
    // distance. With the thumb's point at (100, 50) and a press at (303, 152), the origin becomes
    // (203, 102), and the first move gives (100, 50) again.
    if (event.target === this.#thumb) {
      const { x, y } = toPoint(this.#components, this.#size);
      [left, top] = [event.clientX - x, event.clientY - y];
    }
    const move = (next: PointerEvent) => {
      // Disabling the control doesn't end the gesture here, so later moves have to be ignored.
      if (!this._IsEditable()) return;
      this.#isChoosing = true;
      this.#change(toShade({ x: next.clientX - left, y: next.clientY - top }, this.#size), next);
    };
    // The press counts as the first move, so a click without any movement also chooses a shade.
    move(event);
    // Otherwise the browser would focus the element below the pointer.
    event.preventDefault();
    const end = (lastEvent?: PointerEvent) => {
      this.#isDragging = false;
      this.#finish(lastEvent);
    };
    followPointer(event, { move, end, holder: this.#area }, this.ended);
  }

  #handleKey(event: KeyboardEvent): void {
    // Leaves key combinations with Alt, Ctrl or Meta to the browser.
    if (!this._IsEditable() || event.altKey || event.ctrlKey || event.metaKey) return;
    const { key, timeStamp } = event;
    const size = this.#size;
    const isArrow = key.startsWith('Arrow');
    // Only arrow keys accelerate. Any other key ends the run and passes 0 below.
    if (!isArrow) this.#keyAcceleration.end();
    const point = pointForKey(
      key,
      toPoint(this.#components, size),
      size,
      isArrow ? this.#keyAcceleration.next(timeStamp) : 0,
    );
    // Without a point, the event keeps its default action and goes on to outer listeners.
    if (!point) return;
    event.preventDefault();
    event.stopPropagation();
    this.#isChoosing = true;
    // From here keys take the same route as the pointer: a point in the area becomes a shade.
    this.#change(toShade(point, size), event);
  }

  /**
   * Works because a choice in progress writes only the transient or raw value, so the `value`
   * option still holds the last committed color.
   */
  #restoreValue(): void {
    this._Refresh('value', this.readOption('value'), true);
  }

  /** Ends a choice. Without an event, the chosen color is discarded. */
  #finish(event?: Event): void {
    this.#keyAcceleration.end();
    // One choice can get here twice, for example through `keyup` and a later `focusout`. Only the
    // first call commits it, and releasing a key that changed nothing commits nothing.
    if (!this.#isChoosing) return;
    this.#isChoosing = false;
    if (event) this._HandleChangeEvent(event);
    else this.#restoreValue();
  }
}

defineWidget(colorSpectrum, ColorSpectrum);
