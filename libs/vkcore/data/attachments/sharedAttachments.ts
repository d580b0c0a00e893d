import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { loggedWithCode } from '../../log/attempts.ts';
import { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { generateAttachmentFileLinkFromFilename } from '../../util/attachmentLinks.ts';
import { findSelfLinkFromRow } from '../../util/recordContext.ts';
import type { RecordValues } from '../../util/values.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { DataManager } from '../manager/dataManager.ts';
import { createSelfLink } from '../manager/selfLinks.ts';
import { getShapedDefinition } from '../manager/shapeLookup.ts';
import { toReference } from '../writes/cachedRecords.ts';
import { runAfterEarlierWrites } from '../writes/writeOrder.ts';
import { getChildAttachmentName, getChildNoteName } from './attachmentItems.ts';
import { getContentTypeOfName, unknownType } from './fileTypes.ts';
import type { SharedFile } from './sharedFiles.ts';

/**
 * Attaches the files to each of the records, and saves the records. Saves nothing if one of the records can't have
 * attachments.
 */
export async function prepareAttachmentsForCommit(
  files: readonly SharedFile[] | undefined,
  rows: readonly Row[] | undefined,
): Promise<void> {
  const code = VKCoreErrorCode.ATTACHMENT_SHARE_FILE_ERROR;
  const message = 'Cannot prepare attachments to share';
  await loggedWithCode(
    'Error in prepareAttachmentsForCommit: ',
    code,
    async () => {
      if (!files?.length || !rows?.length) throw new VKCoreError(code, `Incorrect inputs. ${message}`);
      const preparedRows: Row[] = [];
      for (const row of rows) preparedRows.push(await attach(files, row));
      const manager = new DataManager();
      const saves = await Promise.allSettled(
        preparedRows.map((row) => runAfterEarlierWrites([row], () => manager.commitRow(row))),
      );
      const failed = saves.find((save) => save.status === 'rejected');
      if (failed) throw failed.reason;
    },
    message,
  );
}

class PreparedRows {
  readonly byTarget = new WeakMap<Row, Row>();
}

/**
 * Returns the record with new items for the shared files and notes, including all values that the device has stored.
 */
async function attach(files: readonly SharedFile[], target: Row): Promise<Row> {
  const shape = await getShapedDefinition(target._getResourceName(), 'detail');
  // The saved record replaces the stored one, so it must be complete. A row of a list has only some of the values.
  const values = copyValues({ ...(await findStoredValues(target)), ...target.currentValues });
  if (!findSelfLinkFromRow(target)) values.links = [createSelfLink(shape.typeDefinition, values, 'href')];
  const row = new Row(shape, values);
  const { byTarget } = Runtime.current.get(PreparedRows);
  // If an earlier attempt got no answer, the server may have its items. The save then replaces them with the new ones.
  const { isUnanswered = false, base = [] } = byTarget.get(target) ?? {};
  byTarget.set(target, Object.assign(row, { isUnanswered, base }));
  const noteName = getChildNoteName(shape);
  for (const { text } of files.filter(({ from }) => from === 'notes')) {
    if (!noteName) throw new Error(`Records of ${shape.typeDefinition.resourceName} have no notes`);
    addItem(row, noteName, { NoteTxt: text, NoteTypeCode: 'GENERAL', VisibilityCode: 'INTERNAL' });
  }
  const attachmentName = getChildAttachmentName(shape);
  if (!attachmentName) {
    const message = `Child Attachment Type not defined : ${row.getPrimaryDisplayAttributeName()}`;
    throw new VKCoreError(VKCoreErrorCode.ATTACHMENT_CHILD_TYPE_UNDEFINED, message);
  }
  for (const { name = '', description = '', tempFileName } of files.filter(({ from }) => from !== 'notes')) {
    if (!tempFileName) throw new Error('A shared file has no copy on the device');
    addItem(row, attachmentName, {
      UploadedFileContentType: getContentTypeOfName(name) ?? unknownType,
      FileContents: generateAttachmentFileLinkFromFilename(tempFileName),
      FileName: name,
      DatatypeCode: 'FILE',
      Title: name,
      Description: description,
    });
  }
  return row;
}

const findStoredValues = (row: Row): Promise<RecordValues> =>
  withRecordsOr({}, async (manager) => (await manager.getObject(toReference(row))).payload ?? {});

function addItem(row: Row, childName: string, values: RecordValues): void {
  Object.assign(row.getChildRow(childName, row.addNewChildRow(childName)) ?? {}, values);
}
