/*
 * Saves a record in three steps: scripts before the save, the save itself, and scripts after it.
 * Each step works on a row, and the scripts after the save get the row that the save returned.
 */
import { runAfterSave, runBeforeSave, saveRow } from '../../actions/writes/scriptedSave.ts';
import { isRecommendationFeatureActive } from '../../definition/featureSwitches.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { extractServerErrorTextFromError } from '../../errors/serverErrorText.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';

/** Saves records for callers that don't show them on a screen. */
export class CommitProcessor {
  static getInstance(): CommitProcessor {
    return Runtime.current.get(CommitProcessor);
  }

  /** Returns the record with the changes of the scripts. Rejects with a `ScriptError` if a script prevents the save. */
  async commitRow(resource: string, row: Row): Promise<Row> {
    const toScriptRequest = (subject: Row) => ({
      key: resource,
      row: subject,
      resource,
      request: { objectName: resource, row: subject },
    });
    // Stays outside the `try`, so that a `ScriptError` reaches the caller as it is, and isn't
    // wrapped in a `ResourceError`.
    await runBeforeSave(toScriptRequest(row));
    try {
      // The feature is looked up only for call reports, so other records don't wait for it.
      const isAnalysed = resource === 'callReports' && (await isRecommendationFeatureActive());
      const sendSuggestion = isAnalysed ? { fieldName: 'ActivityMtgMinutes' } : undefined;
      const { saved } = await saveRow(row, { sendSuggestion });
      // Without `await`, a rejection would bypass the `catch` below.
      return await runAfterSave(toScriptRequest(saved));
    } catch (error) {
      VKCoreLogger.getLogger().error(`Failed to save a record of ${resource}: `, error);
      const message = extractServerErrorTextFromError(error);
      // Keeps the original error as well as the server's text.
      throw new ResourceError(VKCoreErrorCode.BOT_COMMIT_ERROR, message, error, resource);
    }
  }
}
