import { type ObservableArray, unwrap } from 'kxs/kxobservable';
import { log, services, util } from 'vkcore';
import type { LayoutField } from '../../layout/layoutField.ts';
import { isEmpty } from '../record.ts';
import { keyOf, type TemplateItem } from '../templateItem.ts';
import { write, writeRateLimited } from './liveValue.ts';

/** Picture on the device, as described in the store. */
export interface StoredPicture {
  readonly attachmentLocalUrl?: string | undefined;
  readonly contentType?: string | undefined;
}

/** Shows a picture, or initials if the address is empty. */
function showPicture(field: LayoutField, address: string): void {
  const hasPicture = address !== '';
  field.imgValue = write(field.imgValue, address);
  field.type = write(typeof field.type === 'string' ? undefined : field.type, hasPicture ? 'img' : 'string');
  field.ariaRole = writeRateLimited(field.ariaRole, hasPicture ? 'img' : 'text');
  field.ariaHidden = writeRateLimited(field.ariaHidden, !hasPicture && isEmpty(field.value?.peek()));
}

async function readAddress({ attachmentLocalUrl = '', contentType = '' }: StoredPicture): Promise<string> {
  if (util.Utility.isOnDevice()) return util.File.convertDeviceFilePathForWebview(attachmentLocalUrl);
  const provider = await services.AttachmentsProvider.getInstance();
  const data = await provider.getAttachmentData(attachmentLocalUrl);
  return data ? `data:${contentType};base64,${data}` : '';
}

/** Shows a record's picture in a field. If the file can't be read, the field stays as it is. */
export async function setAvatarForField(field: LayoutField, picture: StoredPicture | undefined): Promise<void> {
  if (!picture?.attachmentLocalUrl) {
    showPicture(field, '');
    return;
  }
  const { avatarId } = field;
  try {
    const address = await readAddress(picture);
    // The card may show another record by now.
    if (field.avatarId === avatarId) showPicture(field, address);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read the picture of a record: ', error);
  }
}

/**
 * Shows the pictures on a list's cards. They're found by the records' keys or, if `useKeyMap` is set, by the keys that
 * `keyMap` assigns to the records.
 */
export async function setAvatarsForList(
  items: ObservableArray<TemplateItem>,
  pictures: Readonly<Record<string, StoredPicture | undefined>>,
  useKeyMap = false,
  keyMap: Readonly<Record<string, unknown>> = {},
): Promise<void> {
  await Promise.all(
    items.peek().map((item) => {
      const key = useKeyMap ? String(unwrap(keyMap[keyOf(item)])) : keyOf(item);
      return item.avatarItem && setAvatarForField(item.avatarItem, pictures[key]);
    }),
  );
}
