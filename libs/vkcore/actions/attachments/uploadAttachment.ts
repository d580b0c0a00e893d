import { getContentTypeOfName } from '../../data/attachments/fileTypes.ts';
import { copyAttachmentFile, storeAttachmentBlob } from '../../data/attachments/uploadedFiles.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import type { FunctionAction } from '../../state/store.ts';
import { phaseAt } from '../phases.ts';

/** Stores a new file. `storeFile` returns the name under which it's stored until its record is saved. */
const attachFile =
  (key: string, childIndex: number, storeFile: () => Promise<string>): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const stateKeys = { key, attachmentKey: String(childIndex) };
    const phase = phaseAt('FETCH_ATTACHMENT', stateKeys);
    dispatch(phase.loading());
    try {
      const name = await storeFile();
      dispatch({ ...phase.success(name), contentType: getContentTypeOfName(name) ?? undefined });
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to attach a file: ', error);
      dispatch({ type: ActionTypes.UPLOAD_ATTACHMENT_ERROR, ...stateKeys });
    }
  };

/** Copies a file from the device's file system for a new attachment. Resolves when it's stored, and never rejects. */
export const uploadAttachment = (
  key: string,
  path: string,
  childIndex: number,
  _request?: unknown,
): FunctionAction<Promise<void>> => attachFile(key, childIndex, () => copyAttachmentFile(path));

/** Like `uploadAttachment`, for a file that the user picked in a browser. */
export const uploadAttachmentBlob = (
  key: string,
  file: File,
  childIndex: number,
  _request?: unknown,
): FunctionAction<Promise<void>> => attachFile(key, childIndex, () => storeAttachmentBlob(file));
