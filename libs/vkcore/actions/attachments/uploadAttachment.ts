import { getContentTypeOfName } from '../../data/attachments/fileTypes.ts';
import { copyAttachmentFile, storeAttachmentBlob } from '../../data/attachments/uploadedFiles.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import type { FunctionAction } from '../../state/store.ts';
import { phaseAt } from '../phases.ts';

/** `take` returns the name under which the file waits for the save of its record. */
const takeIn =
  (key: string, childIndex: number, take: () => Promise<string>): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const place = { key, attachmentKey: String(childIndex) };
    const phase = phaseAt('FETCH_ATTACHMENT', place);
    dispatch(phase.loading());
    try {
      const name = await take();
      dispatch({ ...phase.success(name), contentType: getContentTypeOfName(name) ?? undefined });
    } catch (error) {
      VKCoreLogger.getLogger().error('A file could not be attached: ', error);
      dispatch({ type: ActionTypes.UPLOAD_ATTACHMENT_ERROR, ...place });
    }
  };

/** Takes in a file of the device for a new attachment of a record. Resolves when it is there, and never rejects. */
export const uploadAttachment = (
  key: string,
  path: string,
  childIndex: number,
  _request?: unknown,
): FunctionAction<Promise<void>> => takeIn(key, childIndex, () => copyAttachmentFile(path));

/** As `uploadAttachment`, for a file that the user picked on a page. */
export const uploadAttachmentBlob = (
  key: string,
  file: File,
  childIndex: number,
  _request?: unknown,
): FunctionAction<Promise<void>> => takeIn(key, childIndex, () => storeAttachmentBlob(file));
