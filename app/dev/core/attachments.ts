/*
 * Attaches a chosen file to an account and fetches the last attachment back, to try both
 * directions. Both actions call openAccount, which requests the row again each time, so they work
 * on its current state. Failures such as a missing file are thrown, and handling them is left to
 * actionsWithLog.
 */
import { type model, services, util } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const resource = 'accounts';

async function openAccount(): Promise<model.Row> {
  const request = { resource, viewType: DETAIL_VIEW, source: remote, limit: 1 };
  // With a limit of 1 the page has at most one row. An empty page leaves row undefined, and the
  // check below turns that into an error, so callers can rely on a row.
  const [row] = (await new services.DataManager().fetchPage(request)).rows;
  if (!row) throw new Error('There are no accounts');
  return row;
}

export const piece: Piece = {
  title: 'Files of a record',
  render(host) {
    const { field, input } = labelledInput('File', '', { type: 'file' });
    const picture = make('img', { alt: 'Last attached file, if it’s a picture', width: 320 });
    host.append(
      make('p', { className: 'workbench-note' }, 'Files are attached to the first account. Start the core first.'),
      make('div', { className: 'workbench-form' }, field),
      actionsWithLog({
        Attach: async () => {
          const [file] = input.files ?? [];
          if (!file) throw new Error('Choose a file first');
          const provider = await services.AttachmentsProvider.getInstance();
          // The blob is stored first, because the shared file refers to it by the temporary name
          // that this call returns. The account is requested only after that.
          const shared = { path: '', name: file.name, tempFileName: await provider.storeAttachmentBlob(file) };
          await provider.prepareAttachmentsForCommit([shared], [await openAccount()]);
        },
        'Fetch the last file': async () => {
          const row = await openAccount();
          // Child rows count from 0, so with three attachments this reads index 2.
          const item = row.getChildRow('Attachment', row.getChildRowCount('Attachment') - 1);
          if (!item) throw new Error('The account has no attachments');
          const provider = await services.AttachmentsProvider.getInstance();
          // The fetch has to come before getAttachmentData, which needs the document id of the
          // fetched file.
          const file = await provider.getAttachmentFromRemote(resource, row, String(item.AttachedDocumentId));
          // The data URL joins the content type and the base64 data. For a file that isn't an
          // image, the browser shows the alt text instead.
          picture.src = `data:${file.getFileContentType()};base64,${await provider.getAttachmentData(file.getDocumentId())}`;
          return file;
        },
      }),
      picture,
    );
    return undefined;
  },
};
