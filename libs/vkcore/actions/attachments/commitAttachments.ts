/*
 * Saves shared files to records and reports the progress to the state. The exported action
 * creators wrap one phase, and `commitAttachments` dispatches loading, then logs usage, then has
 * the provider prepare the files, ending in either success or an error message.
 */
import { Constants } from '../../constants/index.ts';
import { AttachmentsProvider } from '../../data/attachments/attachmentsProvider.ts';
import type { SharedFile } from '../../data/attachments/sharedFiles.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { phaseAt } from '../phases.ts';
import { logObjectUsage } from '../usage.ts';

/**
 * The keys are empty, so commits aren't told apart in the state: a later one reports over an
 * earlier one.
 */
const phase = phaseAt('ATTACHMENT_COMMIT', {});

export const commitAttachmentsLoading = (isLoading: boolean) => phase.loading(isLoading);
export const commitAttachmentsSuccess = (data?: unknown) => phase.success(data);
export const commitAttachmentsError = (message: string) => phase.failure(message);
export const commitAttachmentsReset = () => ({ type: ActionTypes.ATTACHMENT_COMMIT_RESET }) as const;

export const getAttachmentsProvider = (): Promise<AttachmentsProvider> => AttachmentsProvider.getInstance();

/** Attaches files and notes shared by another app to the records. Resolves when they are saved, and never rejects. */
export const commitAttachments =
  (items: readonly SharedFile[], records: readonly Row[]): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const logger = VKCoreLogger.getLogger();
    dispatch(commitAttachmentsLoading(true));
    // Usage logging has its own try block, so that a failure here is only logged and the files are
    // still saved. The remaining records then go without a usage entry.
    try {
      for (const row of records) {
        dispatch(logObjectUsage(row._getResourceName(), Constants.DETAIL_VIEW, UsageAction.SHARE));
      }
    } catch (error) {
      logger.error('logObjectUsage error in _commitAttachments. Error: ', error);
    }
    try {
      // Empty lists make this reject, and the message reaches the state through the catch block.
      await (await getAttachmentsProvider()).prepareAttachmentsForCommit(items, records);
      dispatch(commitAttachmentsSuccess());
    } catch (error) {
      logger.error('_commitAttachments action Error: ', error);
      dispatch(commitAttachmentsError(toError(error).message));
    }
  };
