import type { TraversalEntity } from '../definition/applicationDefinition.ts';

/** Called with the completed share of the work, from 0 to 1. */
export type ReportProgress = (done: number) => void;

/** Typical durations of the parts of reading a type, relative to each other. */
const efforts = {
  search: 1,
  records: 3,
  /** The list that pickers open with. Each of its records is also stored separately. */
  pickerList: 8,
  /** Per related type, which is requested for each record. */
  related: 20,
};

/** In the order in which the parts are read. */
export const effortsOf = ({ relatedEntities = [], prepareForPicker }: TraversalEntity): readonly number[] => [
  efforts.search,
  efforts.records,
  prepareForPicker ? efforts.pickerList : 0,
  efforts.related * relatedEntities.length,
];

const sum = (numbers: readonly number[]) => numbers.reduce((total, each) => total + each, 0);

/** Returns a callback for each part of the work. Each call reports the progress of the whole to `reportProgress`. */
export function splitProgress(reportProgress: ReportProgress, weights: readonly number[]): readonly ReportProgress[] {
  const total = sum(weights);
  const done = weights.map(() => 0);
  return weights.map((weight, index) => (part) => {
    done[index] = part * weight;
    reportProgress(sum(done) / total);
  });
}

/** Returns the type's share of a run over all types, by expected duration. */
export const shareOf = (entity: TraversalEntity, all: readonly TraversalEntity[]): number =>
  sum(effortsOf(entity)) / sum(all.flatMap(effortsOf));
