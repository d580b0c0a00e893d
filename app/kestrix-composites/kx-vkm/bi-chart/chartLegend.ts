/*
 * Builds the legend's sections once from all rows in the constructor, and afterwards tells for a
 * single row which color, shape and legend entries belong to it. Colors and shapes are looked up
 * by the row's raw values, while entries are matched by their text.
 */
import { ShapeAttributeGroupHandler } from 'kxs/kxattributegrouphandler';
import { parameterOf } from '../../../reports/chartConfig.ts';
import { isEmpty, type Values } from '../../../templates/record.ts';
import { type ChartSetup, valuesOf } from './chartSetup.ts';
import { findSeriesColors } from './seriesColors.ts';

const textOf = (value: unknown) => String(value ?? '');

/** Legend of a bubble or scatter chart. Series differ by their colors, groups by their shapes. */
export class ChartLegend {
  readonly sections: readonly object[];

  readonly #colors: ReadonlyMap<unknown, string>;
  readonly #shapes = new ShapeAttributeGroupHandler();
  readonly #hasShapes: boolean;

  constructor({ config }: ChartSetup, rows: readonly Values[]) {
    const titleOf = (role: string) => textOf(parameterOf(config, role)?.paramValue);
    const groupTitle = titleOf('group');
    const seriesTitle = titleOf('series');
    this.#colors = findSeriesColors(seriesTitle, valuesOf(rows, 'series'));
    this.#hasShapes = groupTitle !== '' && groupTitle !== '0';
    // Reserves the first shape for items without a group.
    this.#shapes.getValue(undefined);
    // Leaves out empty groups, which `shapeOf` maps to the reserved first shape. The entries take
    // their shapes from the same handler that `shapeOf` asks later, so legend and items agree.
    const groups = valuesOf(rows, 'group')
      .filter(Boolean)
      .map((group) => ({ id: textOf(group), text: textOf(group), markerShape: this.#shapes.getValue(group) }));
    const series = valuesOf(rows, 'series')
      .filter((each) => each !== undefined)
      .map((each) => ({ id: textOf(each), text: textOf(each), color: this.#colors.get(each) }));
    this.sections = [
      ...(groupTitle ? [{ title: groupTitle, items: groups }] : []),
      { title: seriesTitle, items: series },
    ];
  }

  colorOf({ series }: Values): string | undefined {
    return this.#colors.get(series);
  }

  shapeOf({ group }: Values): string | undefined {
    return this.#hasShapes ? this.#shapes.getValue(group || undefined) : undefined;
  }

  /** Returns the legend entries with which users hide and show the item. */
  categoriesOf({ series, group }: Values): readonly string[] {
    // Must convert with `textOf` like the ids of the entries: a numeric group 7 becomes "7" and so
    // matches its entry.
    return [series, group].filter((each) => !isEmpty(each)).map(textOf);
  }
}
