/*
 * Keeps what the screen of a record shows, in one `DetailEntry` per record key. The helpers below
 * build the path from an action to the part that it changes: `key` selects the record, then a
 * member such as `related` or `attachments`, then for some members a second key from the action.
 * At the end of that path, the phase functions supply the new values. Local and remote phases of a
 * fetch write to the same entry, so the screen reads one place whichever source has answered.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { atKey, byKey, type Change, inMember, type Keyed, patch, stageIn } from '../change.ts';
import {
  type Answer,
  ignoreOutdated,
  type Loading,
  phasesOf,
  type RemoteLoading,
  type SliceEntry,
} from '../fetching.ts';
import { mergePage } from '../mergePage.ts';
import { createReducer } from '../reducer.ts';

export type RelatedEntry = SliceEntry<CollectionOfRows>;

export interface AttachmentFile {
  /** Key of the stored content. */
  readonly data?: string | undefined;
  /** Path of the file. Only on a device. */
  readonly attachmentLocalUrl?: string | undefined;
  readonly contentType?: string | undefined;
}

/**
 * Here `data` is a string, not rows. The handlers for a fetched attachment therefore build their
 * values with `fileOf`, and only the loading and error handlers use the phases for rows.
 */
export interface AttachmentEntry extends SliceEntry<string>, AttachmentFile {}

/** One record, which is the first row of `data`, and the other data on its screen. */
export interface DetailEntry extends SliceEntry<CollectionOfRows> {
  /** The key is the record's key, "-" and the related resource. */
  readonly related?: Keyed<RelatedEntry>;
  readonly suggestions?: SliceEntry<CollectionOfRows>;
  /** Answer of the recommendation service. */
  readonly recommendations?: SliceEntry<unknown>;
  /** By document ID. New attachments: by index. */
  readonly attachments?: Keyed<AttachmentEntry>;
  /** Counts from the search service, by attribute. */
  readonly aggregationSummary?: Keyed<SliceEntry<unknown>>;
}

const initial: Keyed<DetailEntry> = {};
const phases = phasesOf<CollectionOfRows>();
/**
 * For answers that aren't rows: recommendations and the counts of the search service.
 */
const anyPhases = phasesOf<unknown>();
const member = inMember<DetailEntry>({});

const at = byKey<DetailEntry>();
const atSuggestions = <Action>(valuesOf: (action: Action) => SliceEntry<CollectionOfRows>) =>
  atKey('key', member('suggestions', patch(valuesOf)));
const atRecommendations = <Action>(valuesOf: (action: Action) => SliceEntry<unknown>) =>
  atKey('key', member('recommendations', patch(valuesOf)));
/**
 * Needs two keys in the action. With `key` "A" and `attachmentKey` "0", it changes the entry at
 * `A.attachments["0"]`; the record's other attachments are separate entries with their own loading
 * flags and errors.
 */
const atAttachment = <Action>(valuesOf: (action: Action) => AttachmentEntry) =>
  atKey('key', member('attachments', atKey('attachmentKey', patch(valuesOf))));
/**
 * Works like `atAttachment`, with `attribute` as the second key, so the summary of each attribute
 * loads and fails separately.
 */
const atSummary = <Action>(valuesOf: (action: Action) => SliceEntry<unknown>) =>
  atKey('key', member('aggregationSummary', atKey('attribute', patch(valuesOf))));

/**
 * Wraps only the innermost change in `ignoreOutdated`, so the check sees a single related entry. A
 * newer request for one related list therefore doesn't make the answer for another list of the
 * same record outdated. First and further pages share the entry and so the check.
 */
const inRelated = <Action>(changeEntry: Change<RelatedEntry, Action>) =>
  atKey('key', member('related', atKey('relatedKey', ignoreOutdated(changeEntry))));
const atRelated = <Action>(valuesOf: (action: Action) => RelatedEntry) => inRelated(patch(valuesOf));
/**
 * Adds a further page to the rows that are already there. The merge has to come before `valuesOf`,
 * which then handles the merged rows as if they were the whole answer; passing the bare page would
 * replace the list with that page. The action is copied for this, not modified. `patch` can't do
 * it, because its callback gets only the action and not the current rows. Without an entry,
 * merging starts from undefined data.
 */
const withPage = <Action extends Answer<CollectionOfRows>>(valuesOf: (action: Action) => RelatedEntry) =>
  inRelated((current: RelatedEntry = {}, action: Action) => ({
    ...current,
    ...valuesOf({ ...action, data: mergePage(current.data, action.data) }),
    ...stageIn(action),
  }));

/**
 * Picks the fields of the file, so that keys and other fields of the action don't end up in the
 * entry. A field that the action lacks is still returned, as undefined, and so is `error`, since a
 * fetched file ends an earlier failure.
 */
const fileOf = ({ data, attachmentLocalUrl, contentType }: AttachmentFile) => ({
  data,
  attachmentLocalUrl,
  contentType,
  error: undefined,
});

// Fetches of the record itself aren't numbered. Each answer replaces the one before, in order of arrival.
export const fetchDetailReducer = createReducer(initial, {
  FETCH_DETAIL_LOADING: at(phases.loading),
  FETCH_DETAIL_SUCCESS: at(phases.success),
  FETCH_DETAIL_ERROR: at(phases.failureWithoutData),
  FETCH_DETAIL_REMOTE_LOADING: at(phases.remoteLoading),
  FETCH_DETAIL_REMOTE_SUCCESS: at(phases.remoteSuccess),
  FETCH_DETAIL_REMOTE_ERROR: at(phases.remoteFailure),

  FETCH_RELATED_OBJECTS_LOADING: atRelated(phases.loading),
  FETCH_RELATED_OBJECTS_SUCCESS: atRelated(phases.success),
  FETCH_RELATED_OBJECTS_ERROR: atRelated(phases.failureWithoutData),
  FETCH_RELATED_OBJECTS_REMOTE_LOADING: atRelated(phases.remoteLoading),
  FETCH_RELATED_OBJECTS_REMOTE_SUCCESS: atRelated(phases.remoteSuccess),
  FETCH_RELATED_OBJECTS_REMOTE_ERROR: atRelated(phases.remoteFailure),

  FETCH_NEXT_RELATED_LOADING: atRelated(phases.loading),
  FETCH_NEXT_RELATED_SUCCESS: withPage(phases.success),
  FETCH_NEXT_RELATED_ERROR: atRelated(phases.failure),
  FETCH_NEXT_RELATED_REMOTE_LOADING: atRelated(phases.remoteLoading),
  FETCH_NEXT_RELATED_REMOTE_SUCCESS: withPage(phases.remoteSuccess),
  FETCH_NEXT_RELATED_REMOTE_ERROR: atRelated(phases.remoteFailure),

  FETCH_SUGGESTIONS_LOADING: atSuggestions(phases.loading),
  FETCH_SUGGESTIONS_SUCCESS: atSuggestions(phases.success),
  FETCH_SUGGESTIONS_ERROR: atSuggestions(phases.failure),
  FETCH_SUGGESTIONS_REMOTE_LOADING: atSuggestions(phases.remoteLoading),
  FETCH_SUGGESTIONS_REMOTE_SUCCESS: atSuggestions(phases.remoteSuccess),
  FETCH_SUGGESTIONS_REMOTE_ERROR: atSuggestions(phases.remoteFailure),

  FETCH_RECOMMENDATION_REMOTE_LOADING: atRecommendations(anyPhases.remoteLoading),
  FETCH_RECOMMENDATION_REMOTE_SUCCESS: atRecommendations(anyPhases.remoteSuccess),
  FETCH_RECOMMENDATION_REMOTE_ERROR: atRecommendations(anyPhases.remoteFailure),

  FETCH_ATTACHMENT_LOADING: atAttachment(phases.loading),
  FETCH_ATTACHMENT_SUCCESS: atAttachment((file: AttachmentFile) => ({ ...fileOf(file), isLoading: false })),
  FETCH_ATTACHMENT_ERROR: atAttachment(phases.failure),
  FETCH_ATTACHMENT_REMOTE_LOADING: atAttachment(phases.remoteLoading),
  FETCH_ATTACHMENT_REMOTE_SUCCESS: atAttachment((file: AttachmentFile & Loading & RemoteLoading) => ({
    ...fileOf(file),
    isLoading: file.isLoading,
    isRemoteLoading: file.isRemoteLoading,
  })),
  FETCH_ATTACHMENT_REMOTE_ERROR: atAttachment(phases.remoteFailure),
  // Screens recognize a failed attachment by its missing entry.
  UPLOAD_ATTACHMENT_ERROR: atKey(
    'key',
    member('attachments', (existing, { attachmentKey }: { readonly attachmentKey: string }) => {
      // Takes the failed attachment out by copying the others, so the old state stays unchanged.
      // With entries "0" and "1" and the `attachmentKey` "0", only "1" remains. A record without
      // attachments gets an empty object.
      const { [attachmentKey]: _failed, ...others } = existing ?? {};
      return others;
    }),
  ),

  AGGREGATION_SUMMARY_LOADING: atSummary(anyPhases.loading),
  AGGREGATION_SUMMARY_SUCCESS: atSummary(anyPhases.success),
  AGGREGATION_SUMMARY_ERROR: atSummary(anyPhases.failure),
});
