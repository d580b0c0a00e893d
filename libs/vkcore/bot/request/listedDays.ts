import dayjs from 'dayjs';
import { isObject } from '../../runtime/isObject.ts';
import { type BotContext, Mentions } from '../context/mentions.ts';
import type { EntityValue, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { isOfLastList } from '../language/pronouns.ts';
import { getSelectedRow } from './references.ts';

const { DATE_ENTITY, DURATION_ENTITY, VK_PRONOUNS } = BotEntity;

interface Period {
  readonly startDate: number;
  readonly endDate: number;
}

const isPeriod = (value: unknown): value is Period =>
  isObject(value) && typeof value.startDate === 'number' && typeof value.endDate === 'number';

const units = ['day', 'week', 'month'] as const;
const DAY = 24 * 60 * 60 * 1000;

/**
 * Returns the first such day in a period, or the next one if that includes today. A Sunday comes every week, "the 3rd"
 * every month, and a time of day every day: in a list of several days, that can be any of them.
 */
function moveInto(value: EntityValue, period: Period): EntityValue {
  if (!isObject(value) || !isPeriod(value)) return value;
  const unit = units.find((each) => each === value.repeats);
  if (!unit || (unit === 'day' && period.endDate - period.startDate > DAY)) return value;
  const moveAfter = (time: number) => {
    const [earliest, day] = [time, value.startDate].map((each) => dayjs(each).startOf('day'));
    const distance = Math.ceil(earliest?.diff(day, unit, true) ?? 0);
    const [startDate = 0, endDate = 0] = [value.startDate, value.endDate].map((each) =>
      dayjs(each).add(distance, unit).valueOf(),
    );
    return { startDate, endDate, date: startDate, past: undefined };
  };
  const moved = [Math.max(period.startDate, Date.now()), period.startDate].map(moveAfter);
  const lastTime = dayjs(period.endDate).endOf('day').valueOf();
  // In the afternoon, after "what do I have today", "in the morning" is tomorrow.
  const isOver = (endDate: number) => unit === 'day' && endDate < Date.now() && lastTime > Date.now();
  return { ...value, ...moved.find(({ startDate, endDate }) => startDate <= lastTime && !isOver(endDate)) };
}

/** Returns the period of the last list if the user only says more about it. */
function findListedPeriod(answer: IBotResponse): Period | undefined {
  const { lists, missing } = Mentions.getInstance();
  const answered = missing.length > 0 ? missing : lists;
  const selected = getSelectedRow()?.getUniqueKey();
  const isOnlyOne = ({ response }: BotContext) => {
    const [only, other] = response.getRows()?.rows ?? [];
    return !other && only?.getUniqueKey() === selected;
  };
  const isOther = missing.length === 0 && selected !== undefined && !lists.some(isOnlyOne);
  if (BotConversationHandler.getInstance().isInConversation() || isOther) return undefined;
  const values = constructBotEntities(answer);
  const isFilter = /^(?:filter|reply)/i.test(answer.intentMatches?.summary?.[0]?.intent ?? '');
  // "The 1 o'clock"
  const isStart = valuesOf(values, DURATION_ENTITY).some((value) => isObject(value) && value.isStart);
  const isOne = matchesOf(values, VK_PRONOUNS).some(({ originalString }) => isOfLastList(originalString.trim()));
  const [period] = answered.flatMap(({ request }) => valuesOf(request.values, DATE_ENTITY, DURATION_ENTITY));
  return (isFilter || isOne || isStart) && isPeriod(period) ? period : undefined;
}

/** Moves days into the period of the last list: after "appointments next week", "the one on Sunday" isn't tomorrow. */
export function toListedDays(answer: IBotResponse): IBotResponse {
  const period = findListedPeriod(answer);
  if (!period) return answer;
  const days = [DATE_ENTITY, DURATION_ENTITY].flatMap((name) => {
    const values = answer.entityMatches[name];
    return Array.isArray(values) ? [[name, values.map((value: EntityValue) => moveInto(value, period))]] : [];
  });
  return { ...answer, entityMatches: { ...answer.entityMatches, ...Object.fromEntries(days) } };
}
