import { atKey, type Keyed, patch } from '../change.ts';
import { type Answer, ignoreOutdated, type OfRequest, phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** One choice in a list of values, with all fields that the server sent. */
export interface LovItem extends Keyed<unknown> {
  readonly LookupCode: unknown;
  readonly Meaning: unknown;
}

interface SelectedItem {
  /** The item that matches the record's current value. */
  readonly selectedCode?: unknown;
  readonly selectedMeaning?: unknown;
}

export interface LovEntry extends SliceEntry<readonly LovItem[]>, SelectedItem {
  /** The parent field's value that this list depends on. */
  readonly parentId?: unknown;
}

/**
 * Lists of values by attribute, or by "child.attribute". If a list depends on its parent field's value, the key ends
 * with "_" and that value.
 */
type Lovs = Keyed<LovEntry>;

interface LovAction {
  readonly path: string;
  readonly parentValue?: unknown;
}

const initial: Keyed<Lovs> = {};
const phases = phasesOf<readonly LovItem[] | undefined>();

const keyOf = ({ path, parentValue }: LovAction) => (parentValue === undefined ? path : `${path}_${parentValue}`);

const updateLov = <Action>(valuesOf: (action: Action) => LovEntry) => {
  const valuesOfLov = (action: Action & LovAction): LovEntry => ({ ...valuesOf(action), parentId: action.parentValue });
  const changeLov = atKey('key', ignoreOutdated(patch(valuesOfLov)));
  return atKey('resource', (current: Lovs | undefined, action: Action & LovAction & OfRequest) =>
    changeLov(current, { ...action, key: keyOf(action) }),
  );
};

export const lovReducer = createReducer(initial, {
  FETCH_LOV_LOADING: updateLov(phases.loading),
  FETCH_LOV_SUCCESS: updateLov((answer: Answer<readonly LovItem[] | undefined> & SelectedItem) => ({
    ...phases.success(answer),
    selectedCode: answer.selectedCode,
    selectedMeaning: answer.selectedMeaning,
  })),
  FETCH_LOV_ERROR: updateLov(phases.failure),
});
