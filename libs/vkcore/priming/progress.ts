import type { TraversalEntity } from '../definition/applicationDefinition.ts';

/** Hears how much of a piece of work is done, from 0 to 1. */
export type Tell = (done: number) => void;

/** How long each part of reading a type usually takes, against the others. */
export const efforts = {
  search: 1,
  records: 3,
  /** For each related type: it is asked for once for each record. */
  related: 20,
  listsOfValues: 4,
};

const ofType = ({ relatedEntities = [] }: TraversalEntity): number =>
  efforts.search + efforts.records + efforts.related * relatedEntities.length + efforts.listsOfValues;

/** Returns a listener for each part of the work. The whole hears of every step that one of them takes. */
export function divide(tell: Tell, weights: readonly number[]): readonly Tell[] {
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  const done = weights.map(() => 0);
  return weights.map((weight, place) => (part) => {
    done[place] = part * weight;
    tell(done.reduce((sum, each) => sum + each) / total);
  });
}

/** The type's share of a run over all types, by the time that it is likely to take. */
export const shareOf = (entity: TraversalEntity, all: readonly TraversalEntity[]): number =>
  ofType(entity) / all.reduce((sum, each) => sum + ofType(each), 0);
