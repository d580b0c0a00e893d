/*
 * Reads, adds and removes the job titles kept in the keyword store. Adding and deleting both pass
 * the title through `formatTitle` first, so a title typed in another case or with extra spaces
 * still leads to the same entry. Reading returns the provider's list as it is.
 */
import { orElse } from '../log/attempts.ts';
import { MetricsLogger } from '../log/metricsLogger.ts';
import { KeywordsProvider } from '../offline/keywordsProvider.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Known job titles, which help to recognize the title on a card. */
export class TitleKeywordsUpdateHandler {
  /**
   * Key of the titles in the store. Reading, adding and deleting must share it, or they would work
   * on different lists.
   */
  readonly field = 'JobTitle';

  static async getInstance(): Promise<TitleKeywordsUpdateHandler> {
    return Runtime.current.get(TitleKeywordsUpdateHandler);
  }

  @MetricsLogger()
  async getKeywords(): Promise<readonly string[]> {
    return (await KeywordsProvider.getInstance()).getKeywordsForTitle(this.field);
  }

  @MetricsLogger()
  async updateTitleStore(title: string): Promise<void> {
    await orElse('Error trying to update title in keyword store.  ERROR: ', undefined, async () =>
      (await KeywordsProvider.getInstance()).updateKeywordsStore(this.field, [this.formatTitle(title)]),
    );
  }

  @MetricsLogger()
  async deleteTitleStore(title: string): Promise<void> {
    await orElse('Error trying to delete title in keyword store.  ERROR: ', undefined, async () =>
      (await KeywordsProvider.getInstance()).deleteItemKeywordsStore(this.field, [this.formatTitle(title)]),
    );
  }

  /** Turns "senior  SALES manager" into "Senior Sales Manager". */
  formatTitle(title: string): string {
    // A leading space yields an empty first word: " sales" becomes "", "Sales", then " Sales",
    // which `trim` cleans up.
    return title
      .split(/\s+/)
      .map((word) => word.slice(0, 1).toUpperCase() + word.slice(1).toLowerCase())
      .join(' ')
      .trim();
  }
}
