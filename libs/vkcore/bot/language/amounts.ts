import type { BotEntities } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf } from './entities.ts';

/** After "200k", "make it 210" and "over 250" mean thousands, because that's much closer. "210 euros" doesn't. */
export function toSameScale(amount: number, previous: number, values: BotEntities): number {
  const [spoken] = matchesOf(values, BotEntity.NUMBER_ENTITY);
  const isPlain = /^\d+(?:[.,]\d+)?$/.test(spoken?.originalString.trim() ?? '');
  const distance = (number: number) => Math.abs(Math.log(number / previous));
  return isPlain && previous >= 1000 && distance(1000 * amount) < distance(amount) ? 1000 * amount : amount;
}
