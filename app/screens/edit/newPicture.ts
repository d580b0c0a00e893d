/*
 * Uploads a picture under the screen's state ID, reads the stored file's name back from the store,
 * and then describes the file in a new child row of the form's record. The row is added only after
 * a successful upload, so a failure shows an alert and leaves the record as it was.
 */
import { actions, state, util } from 'vkcore';
import { showAlert } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/attachment.ts';
import type { PictureDetail } from '../../kestrix-composites/kx-vkm/input-avatar/index.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Stores a picture on the phone, and adds it to the form's record. */
export async function addPicture(
  { stateId }: ScreenVisit,
  { row, options, edits }: RecordForm,
  { name: childObjectName, url, childName }: PictureDetail,
): Promise<void> {
  const { objectName } = options.request;
  if (!childName) return;
  logGesture(Constants.EDIT_CHILD_DISPATCH, objectName, { childObjectName });
  // The count before the new row is added is the next free position: with two rows, the upload
  // uses index 2, and its result is read from `attachments[2]`.
  const index = row.getChildRowCount(childName);
  await state.store.dispatch(actions.uploadAttachment(stateId, url, index, { objectName }));
  const { data: name, contentType } = state.store.getState().detail[stateId]?.attachments?.[index] ?? {};
  if (!name) {
    showAlert({ title: say('labels.ERROR'), message: say('attachment.UPLOAD_FAILED') });
    return;
  }
  // Comes before the first change to the row, as in `FormNavigation.runAction`.
  edits.begin(row);
  Object.assign(row.getChildRow(childName, row.addNewChildRow(childName)) ?? {}, {
    FileName: name,
    FileContents: util.Utility.generateAttachmentFileLinkFromFilename(name),
    UploadedFileContentType: contentType,
    DatatypeCode: 'FILE',
    Title: name,
  });
}
