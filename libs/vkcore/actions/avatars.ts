/*
 * Loads record pictures into the state, for a whole list or for a single record. Both actions go
 * through `readOnce`, which reports loading and then the result or the error. The list only looks
 * up pictures on the device, whereas the single fetch may download one and reports an empty object
 * if there is none.
 */
import { type PictureRequest, recordPictures } from '../data/attachments/recordPictures.ts';
import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { logged } from '../log/attempts.ts';
import type { Avatar } from '../state/slices/avatars.ts';
import type { FunctionAction } from '../state/store.ts';
import { readOnce } from './answers.ts';
import { phaseAt } from './phases.ts';

type Avatars = Readonly<Record<string, Avatar>>;

const listPhase = (key: string, resource: string) => phaseAt('FETCH_AVATAR_LIST', { key, resource });

export const fetchAvatarListLoading = (key: string, resource: string, isLoading: boolean) =>
  listPhase(key, resource).loading(isLoading);
export const fetchAvatarListSuccess = (key: string, resource: string, avatars: Avatars) =>
  listPhase(key, resource).success(avatars);
export const fetchAvatarListError = (key: string, resource: string, message: string) =>
  listPhase(key, resource).failure(message);

const readPictures = <T>(read: () => Promise<T>) => logged('Failed to read the pictures of records: ', read);

async function findAvatars(keys: readonly string[]): Promise<Avatars> {
  // Without offline reading, the list succeeds with no pictures instead of failing.
  if (!(await isOfflineReadEnabled())) return {};
  // The lookups run concurrently, and a single rejected one fails the whole list.
  const found = await Promise.all(keys.map(async (key) => [key, await recordPictures.find(key)] as const));
  // Leaves out records without a local file. For keys "a" and "b" where only "a" has an
  // `attachmentLocalUrl`, the result is { a: avatar }.
  return Object.fromEntries(found.flatMap(([key, avatar]) => (avatar?.attachmentLocalUrl ? [[key, avatar]] : [])));
}

/** Shows the pictures of a list's records that are stored on the device. */
export const fetchAvatarList = (
  key: string,
  resource: string,
  primaryKeys: readonly string[] = [],
): FunctionAction<Promise<void>> =>
  readOnce(listPhase(key, resource), () => readPictures(() => findAvatars(primaryKeys)));

/** Shows the picture of one record. Downloads it if necessary. */
export const fetchAvatar = (
  resource: string,
  key: string,
  attachmentId: string,
  request: PictureRequest,
  attachmentType?: string,
): FunctionAction<Promise<void>> =>
  readOnce(phaseAt('FETCH_AVATAR', { key, resource }), () =>
    readPictures(async () => (await recordPictures.fetch(key, attachmentId, request, attachmentType)) ?? {}),
  );
