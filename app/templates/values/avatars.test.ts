/*
 * Checks which picture or initials the cards of a list show, from filling the list to setting its
 * avatars. `show` fills the cards, `setAvatarsForList` then adds the pictures, and `picturesOf`
 * reads the result. The order matters because pictures are matched to cards by the keys that
 * filling gives them.
 */
import { observableArray, unwrap } from 'kxs/kxobservable';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, vi } from 'vitest';
import { type Runtime, services } from 'vkcore';
import { startOffline } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { populateRowDataIntoListTemplate } from '../fill/fillList.ts';
import type { TemplateItem } from '../templateItem.ts';
import { setAvatarsForList } from './avatars.ts';

let runtime: Runtime;
// Each case starts its own runtime for its platform, so it has to end before the next one starts.
afterEach(() => {
  vi.restoreAllMocks();
  runtime.end();
});

const picture = { attachmentLocalUrl: 'file:///data/ada', contentType: 'image/png' };
const avatarItem = {
  name: 'Id',
  rawDisplayType: 'avatar',
  showLabel: false,
  hidden: false,
  props: { titleFieldName: 'Name' },
};

/**
 * The name also serves as `Id`, so the pictures can be looked up by name, as in `{ Ada: picture
 * }`.
 */
async function show(items: ReturnType<typeof observableArray<TemplateItem>>, ...names: readonly string[]) {
  const rows = await Promise.all(names.map((Name) => sampleRecord('contacts', { Id: Name, Name })));
  populateRowDataIntoListTemplate(rows, { avatarItem, itemKey: { name: 'Id' } }, {}, items, [], [], 'contacts');
}

const picturesOf = (items: ReturnType<typeof observableArray<TemplateItem>>) =>
  items.value.map(({ avatarItem: avatar }) => [unwrap(avatar?.type), unwrap(avatar?.imgValue), unwrap(avatar?.value)]);

it.each([
  ['android' as const, 'https://localhost/_files/data/ada'],
  ['web' as const, 'data:image/png;base64,AAAA'],
])('shows pictures on "%s", and initials for records without one', async (platform, address) => {
  runtime = await startOffline(new SimulatedPhone({ platform }));
  const provider = await services.AttachmentsProvider.getInstance();
  // Only the web case reads this data and puts it behind the content type. On Android, the address
  // is derived from the file's path.
  const read = vi.spyOn(provider, 'getAttachmentData').mockResolvedValue('AAAA');
  const items = observableArray<TemplateItem>();
  await show(items, 'Ada', 'Bo');
  await setAvatarsForList(items, { Ada: picture });
  const pictures = [
    ['img', address, 'Ada'],
    ['string', '', 'Bo'],
  ];
  expect(picturesOf(items)).toEqual(pictures);
  // A record keeps its picture when it's shown again, but another record doesn't inherit it.
  await show(items, 'Ada', 'Bo');
  expect(picturesOf(items)).toEqual(pictures);
  await show(items, 'Cy');
  expect(picturesOf(items)).toEqual([['string', '', 'Cy']]);
  // On the web, the read fails and is logged, so the field keeps its initials. Android doesn't
  // read data here, so that case passes no picture instead.
  read.mockRejectedValue(new Error('Unreadable'));
  await setAvatarsForList(items, { Cy: platform === 'web' ? picture : undefined });
  expect(picturesOf(items)).toEqual([['string', '', 'Cy']]);
});
