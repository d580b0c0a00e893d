import { atKey, type Keyed, patch, stageIn } from '../change.ts';
import { type Answer, phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** A picture stored on the device. */
export interface Avatar {
  readonly attachmentLocalUrl?: string | undefined;
  readonly fileName?: string | undefined;
  readonly contentType?: string | undefined;
  readonly title?: string | undefined;
  /** Path that the web view can load. */
  readonly attachmentNativeUrl?: string | undefined;
}

/** For a list, its pictures by record key. For a single record, its picture. */
export interface AvatarEntry extends SliceEntry<Keyed<Avatar>>, Avatar {}

/** Lists: by screen, then by resource. Single records: by resource, then by record key. */
type State = Keyed<Keyed<AvatarEntry>>;

const initial: State = {};
const phases = phasesOf<Keyed<Avatar>>();
const ofList = <Action>(valuesOf: (action: Action, current?: AvatarEntry) => AvatarEntry) =>
  atKey(
    'key',
    atKey('resource', (current: AvatarEntry | undefined, action: Action) => ({
      ...current,
      ...valuesOf(action, current),
      ...stageIn(action),
    })),
  );
const ofRecord = <Action>(valuesOf: (action: Action) => AvatarEntry) =>
  atKey('resource', atKey('key', patch(valuesOf)));

export const fetchAvatarReducer = createReducer(initial, {
  FETCH_AVATAR_LIST_LOADING: ofList(phases.loading),
  // Lists request the pictures page by page, so add these to the previous ones.
  FETCH_AVATAR_LIST_SUCCESS: ofList(({ data }: Answer<Keyed<Avatar>>, existing) =>
    phases.success({ data: { ...existing?.data, ...data } }),
  ),
  FETCH_AVATAR_LIST_ERROR: ofList(phases.failure),
  FETCH_AVATAR_LOADING: ofRecord(phases.loading),
  FETCH_AVATAR_SUCCESS: ofRecord(({ data }: Answer<Avatar>) => ({ ...data, isLoading: false, error: undefined })),
  FETCH_AVATAR_ERROR: ofRecord(phases.failure),
});
