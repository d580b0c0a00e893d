/*
 * Keeps one address search at a time, in a single member instead of an entry for each screen.
 * Loading, success and failure use the common phases, while a reset ends loading, empties the
 * result and clears the error.
 */
import { inMember, patch } from '../change.ts';
import { phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Places that match the text typed into an address field. Empty without a search. */
export interface FoundGeographies {
  readonly items?: readonly unknown[];
}

type Geographies = SliceEntry<FoundGeographies>;

export interface AddressState {
  readonly geographies?: Geographies;
}

const initial: AddressState = {};
const phases = phasesOf<FoundGeographies>();
const member = inMember(initial);
/**
 * The handlers below all change the same member and differ only in the function that computes its
 * values.
 */
const geographies = <Action>(valuesOf: (action: Action) => Geographies) => member('geographies', patch(valuesOf));

export const addressReducer = createReducer(initial, {
  ADDRESS_GEOGRAPHIES_LOADING: geographies(phases.loading),
  ADDRESS_GEOGRAPHIES_SUCCESS: geographies(phases.success),
  ADDRESS_GEOGRAPHIES_ERROR: geographies(phases.failure),
  ADDRESS_GEOGRAPHIES_RESET: geographies(() => ({ isLoading: false, data: {}, error: undefined })),
});
