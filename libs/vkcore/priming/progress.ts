import type { TraversalEntity } from '../definition/applicationDefinition.ts';

/** Called with how much of a piece of work is done, from 0 to 1. */
export type Tell = (done: number) => void;

/** How long each part of reading a type usually takes, against the others. */
const efforts = {
  search: 1,
  records: 3,
  /** The list that pickers open with. Each of its records is kept by itself. */
  pickerList: 8,
  /** For each related type: it is asked for once for each record. */
  related: 20,
  listsOfValues: 4,
};

/** In the order in which the parts are read. */
export const effortsOf = ({ relatedEntities = [], prepareForPicker }: TraversalEntity): readonly number[] => [
  efforts.search,
  efforts.records,
  prepareForPicker ? efforts.pickerList : 0,
  efforts.related * relatedEntities.length,
  efforts.listsOfValues,
];

const sum = (numbers: readonly number[]) => numbers.reduce((total, each) => total + each, 0);

/** Returns a listener for each part of the work. The whole is told of every step that one of them takes. */
export function divide(tell: Tell, weights: readonly number[]): readonly Tell[] {
  const total = sum(weights);
  const done = weights.map(() => 0);
  return weights.map((weight, place) => (part) => {
    done[place] = part * weight;
    tell(sum(done) / total);
  });
}

/** The type's share of a run over all types, by the time that it is likely to take. */
export const shareOf = (entity: TraversalEntity, all: readonly TraversalEntity[]): number =>
  sum(effortsOf(entity)) / sum(all.flatMap(effortsOf));
