import { atKey, type Keyed, patch } from '../change.ts';
import { type Answer, phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** A picture that is stored on the device. */
export interface Avatar {
  readonly attachmentLocalUrl?: string | undefined;
  readonly fileName?: string | undefined;
  readonly contentType?: string | undefined;
  readonly title?: string | undefined;
  /** The path as the web view reads it. */
  readonly attachmentNativeUrl?: string | undefined;
}

/** The pictures of a list by the records' keys, or the one picture of a record. */
export interface AvatarEntry extends SliceEntry<Keyed<Avatar>>, Avatar {}

/** By screen and resource for lists, by resource and record key for single records. */
type State = Keyed<Keyed<AvatarEntry>>;

const initial: State = {};
const phases = phasesOf<Keyed<Avatar>>();
const ofList = <Action>(valuesOf: (action: Action, held?: AvatarEntry) => AvatarEntry) =>
  atKey(
    'key',
    atKey('resource', (held: AvatarEntry | undefined, action: Action) => ({ ...held, ...valuesOf(action, held) })),
  );
const ofRecord = <Action>(valuesOf: (action: Action) => AvatarEntry) =>
  atKey('resource', atKey('key', patch(valuesOf)));

export const fetchAvatarReducer = createReducer(initial, {
  FETCH_AVATAR_LIST_LOADING: ofList(phases.loading),
  // A list asks for the pictures of each page that it shows: they join those of the pages before.
  FETCH_AVATAR_LIST_SUCCESS: ofList(({ data }: Answer<Keyed<Avatar>>, held) =>
    phases.success({ data: { ...held?.data, ...data } }),
  ),
  FETCH_AVATAR_LIST_ERROR: ofList(phases.failure),
  FETCH_AVATAR_LOADING: ofRecord(phases.loading),
  FETCH_AVATAR_SUCCESS: ofRecord(({ data }: Answer<Avatar>) => ({ ...data, isLoading: false, error: undefined })),
  FETCH_AVATAR_ERROR: ofRecord(phases.failure),
});
