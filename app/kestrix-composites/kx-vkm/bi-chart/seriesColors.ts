import { ColorAttributeGroupHandler } from 'kxs/kxattributegrouphandler';
import { Runtime } from 'vkcore';

/** Assigns the colors of series, so that a value such as "Hot" has the same color in all reports. */
export class SeriesColors {
  readonly #handlers = new Map<string, ColorAttributeGroupHandler>();

  static getInstance(): SeriesColors {
    return Runtime.current.get(SeriesColors);
  }

  /** `seriesName` is the name of the column with the values, such as "Rank". */
  colorOf(seriesName: string, value: unknown): string {
    const handler = this.#handlers.get(seriesName) ?? new ColorAttributeGroupHandler();
    this.#handlers.set(seriesName, handler);
    return handler.getValue(value);
  }
}
