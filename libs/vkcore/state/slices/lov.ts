import { atKey, type Keyed, patch } from '../change.ts';
import { type Answer, ignoreOutdated, type OfRequest, phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** One choice in a list of values, with all fields that the server sent. */
export interface LovItem extends Keyed<unknown> {
  readonly LookupCode: unknown;
  readonly Meaning: unknown;
}

interface Selected {
  /** The item that matches the record's current value. */
  readonly selectedCode?: unknown;
  readonly selectedMeaning?: unknown;
}

export interface LovEntry extends SliceEntry<readonly LovItem[]>, Selected {
  /** The parent field's value that this list depends on. */
  readonly parentId?: unknown;
}

/**
 * Lists of values by attribute, or by "child.attribute". If a list depends on its parent's value, "_" and that value
 * follow.
 */
type Lovs = Keyed<LovEntry>;

interface OfLov {
  readonly path: string;
  readonly parentValue?: unknown;
}

const initial: Keyed<Lovs> = {};
const phases = phasesOf<readonly LovItem[] | undefined>();

const keyOf = ({ path, parentValue }: OfLov) => (parentValue === undefined ? path : `${path}_${parentValue}`);

const at = <Action>(valuesOf: (action: Action) => LovEntry) => {
  const valuesOfLov = (action: Action & OfLov): LovEntry => ({ ...valuesOf(action), parentId: action.parentValue });
  const changeLov = atKey('key', ignoreOutdated(patch(valuesOfLov)));
  return atKey('resource', (current: Lovs | undefined, action: Action & OfLov & OfRequest) =>
    changeLov(current, { ...action, key: keyOf(action) }),
  );
};

export const lovReducer = createReducer(initial, {
  FETCH_LOV_LOADING: at(phases.loading),
  FETCH_LOV_SUCCESS: at((found: Answer<readonly LovItem[] | undefined> & Selected) => ({
    ...phases.success(found),
    selectedCode: found.selectedCode,
    selectedMeaning: found.selectedMeaning,
  })),
  FETCH_LOV_ERROR: at(phases.failure),
});
