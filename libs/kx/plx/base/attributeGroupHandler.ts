import type { MarkerType } from '../shapes/simpleMarker.ts';

/** Gives each category a value of its own, as long as there are any. */
export abstract class AttributeGroupHandler<Value> {
  readonly #assigned = new Map<unknown, Value>();

  protected abstract getValueRamp(): readonly [Value, ...Value[]];

  /** The same value for the same category; a new category gets the next one. */
  getValue(category: unknown): Value {
    const known = this.#assigned.get(category);
    if (known !== undefined) return known;
    const ramp = this.getValueRamp();
    const value = ramp[this.#assigned.size % ramp.length] ?? ramp[0];
    this.#assigned.set(category, value);
    return value;
  }
}

/** Colours of the theme, which any two series of a drawing can be told apart by. */
export class ColorAttributeGroupHandler extends AttributeGroupHandler<string> {
  #ramp: readonly string[] | undefined;

  /** The colours that style sheets give an element as `--series-1` and so on. */
  static __processAttrDiv(element: Element): readonly string[] {
    const style = getComputedStyle(element);
    const colors: string[] = [];
    for (let color = ''; ; colors.push(color)) {
      color = style.getPropertyValue(`--series-${colors.length + 1}`).trim();
      if (!color) return colors;
    }
  }

  protected override getValueRamp(): readonly [string, ...string[]] {
    this.#ramp ??= ColorAttributeGroupHandler.__processAttrDiv(document.documentElement);
    const [first = 'currentColor', ...others] = this.#ramp;
    return [first, ...others];
  }
}

/** Shapes of markers, for readers who can't go by colours. */
export class ShapeAttributeGroupHandler extends AttributeGroupHandler<MarkerType> {
  protected override getValueRamp(): readonly [MarkerType, ...MarkerType[]] {
    return ['circle', 'square', 'diamond', 'triangleUp', 'triangleDown', 'plus', 'star', 'human'];
  }
}
