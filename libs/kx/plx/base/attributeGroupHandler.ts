import type { MarkerType } from '../shapes/simpleMarker.ts';

/** Gives each category its own value. Values repeat if there are more categories than values. */
export abstract class AttributeGroupHandler<Value> {
  readonly #assigned = new Map<unknown, Value>();

  /** Returns the values in the order in which they are assigned. */
  protected abstract getValueRamp(): readonly [Value, ...Value[]];

  /** Returns the same value for the same category. A new category gets the next value. */
  getValue(category: unknown): Value {
    const assignedValue = this.#assigned.get(category);
    if (assignedValue !== undefined) return assignedValue;
    const ramp = this.getValueRamp();
    const value = ramp[this.#assigned.size % ramp.length] ?? ramp[0];
    this.#assigned.set(category, value);
    return value;
  }
}

/** Assigns theme colors that distinguish the series of a drawing. */
export class ColorAttributeGroupHandler extends AttributeGroupHandler<string> {
  #ramp: readonly string[] | undefined;

  /** Returns the colors that style sheets define for an element as `--series-1`, `--series-2` and so on. */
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

/** Assigns marker shapes, so that users can distinguish series without relying on color. */
export class ShapeAttributeGroupHandler extends AttributeGroupHandler<MarkerType> {
  protected override getValueRamp(): readonly [MarkerType, ...MarkerType[]] {
    return ['circle', 'square', 'diamond', 'triangleUp', 'triangleDown', 'plus', 'star', 'human'];
  }
}
