import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf } from '../language/entities.ts';
import { describesSomething } from '../language/ignoredWords.ts';
import { hasWordStart } from '../language/phrases.ts';
import { findOrdinal } from '../transform/selection.ts';

/** Matches words before a message, as in "text Aoife that I'm late" or "send her an email saying thanks". */
const introduction =
  /^[\s,;–-]*(?:(?:saying )?an? (?:quick |short )?(?:text message|text|message|sms|e-?mail|mail)\b[\s,;–-]*)?(?:(?:and |to )?(?:that|saying|say(?: that)?|tell (?:him|her|them)(?: that)?)\s+|:\s*)?/i;
/** Verbs in sentences such as "the offer follows tomorrow", which aren't the subject of an email. */
const sentenceVerbs =
  "is|are|was|were|will|has|have|had|can|can[’']?t|won[’']?t|isn[’']?t|follows?|starts?|begins?|ends?|leaves?|left|arrives?|arrived|comes?|came|goes|went|works?|moves?|moved|changes?|changed|needs?|looks?|got|said|says";
/** Matches words after the recipient of a text that say how or when to send it, or what it's about. */
const textDescription = new RegExp(
  `^(?:about|re|regarding|if|when|before|after|later|and|today|tonight|tomorrow|next|on (?:his|her|their|monday|tuesday|wednesday|thursday|friday)|at \\d|(?:for me|please)[\\s.!]*$|(?:an?|the|my|our|his|her|their|some)\\b(?!.*\\b(?:${sentenceVerbs})\\b))`,
  'i',
);
/** Matches words that only describe a message, as in "email her the address" or "email Aoife about the quote". */
const description = new RegExp(
  `^(?!i['’]?(?:m|ll|ve|d)\\b)(?:(?:about|re|regarding|on|at|to|for|from|with|by|in|and|today|tonight|tomorrow|next|later|if|when|before|after)\\b|(?:\\S+\\s*){1,2}$|(?:an?|the|my|our|his|her|their|some)\\b(?!.*\\b(?:${sentenceVerbs})\\b))`,
  'i',
);

const kindOfNumber =
  /\b(?:on |at |using )?(?:(?:his|her|their|the) )?(?:(?<office>office|work|landline|direct)|mobile|cell)(?! (?:manager|assistant))(?: (?:phone|number|line))*\b/i;

/** Returns the attributes for "on his office number" or "on her mobile". Empty if the user hasn't said which number. */
function findNumbers(condition: string, attributes: readonly string[] = []): readonly string[] {
  const kind = kindOfNumber.exec(condition);
  return kind ? attributes.filter((name) => /^mobile/i.test(name) !== (kind.groups?.office !== undefined)) : [];
}

/**
 * Adds the text in "text Aoife that I'm late" to the message that opens. Reports other words after the recipient as ignored:
 * the phone can't use the company's line in "call Aoife from the office". The reason for a call is only for the user.
 */
export function addMessageText({ query, ...answer }: IBotResponse, result: BotQueryResult): void {
  const { deviceAction } = result;
  const row = result.getRows()?.rows[0];
  const address = deviceAction?.address;
  if (!deviceAction || !(row || address) || deviceAction.text) return;
  const names = matchesOf(constructBotEntities({ query, ...answer }, true), BotEntity.VK_RECORD_NAME);
  const recordText = Object.values(row?.currentValues ?? {}).join(' ');
  const pronoun = /\b(?:him|her|them)\b/i.exec(query);
  // "Send her a text saying get well soon Sinéad"
  const isInText = ({ beginOffset }: FullMatch) =>
    pronoun !== null &&
    /\b(?:that|say|saying)\b|:/i.test(query.slice(pronoun.index, Math.max(pronoun.index, beginOffset)));
  const recipients = names.filter((each) => !isInText(each));
  const name =
    recipients.find(({ originalString }) =>
      hasWordStart(row?.getPrimaryDisplayAttributeName() ?? '', originalString),
    ) ??
    // "The managing director of Fermoy Fish Market"
    recipients.findLast(({ originalString }) => hasWordStart(recordText, originalString));
  const nameEnd = address
    ? query.indexOf(address) + address.length
    : (name?.endOffset ?? findOrdinal(query, 1)?.to ?? (pronoun ? pronoun.index + pronoun[0].length : query.length));
  // "Text Gerard from Ballymore I'm late"
  const place = names.find(
    ({ beginOffset }) => beginOffset > nameEnd && /^ (?:in|at|from) $/i.test(query.slice(nameEnd, beginOffset)),
  );
  if (place && deviceAction.action !== 'CALL' && !hasWordStart(recordText, place.originalString)) {
    result.ignoredConditions = [query.slice(nameEnd, place.endOffset).trim()];
    return;
  }
  const end = deviceAction.action === 'CALL' ? nameEnd : (place?.endOffset ?? nameEnd);
  const rest = query
    .slice(end)
    // "Give him a ring about the quote"
    .replace(/^\s+an? (?:quick )?(?:ring|call|bell|shout|buzz|tinkle)\b/i, '')
    .replace(/^\s+(?:instead|please|now)[\s.!]*$/i, '');
  // The number of a company is rarely a mobile phone's.
  if (deviceAction.action === 'SMS' && row?._getResourceName() === 'accounts')
    deviceAction.attributes = ['MobileNumber'];
  // "Text Aoife and Ronan that I'm late": only the first person gets the message.
  const [, others = '', sharedText = ''] = /^ (and (?:\p{L}+ ){1,3})(?:that|saying|to say) (\S.*)$/iu.exec(rest) ?? [];
  if (sharedText && deviceAction.action !== 'CALL') {
    deviceAction.text = sharedText.trim();
    result.ignoredConditions = [others.trim()];
    return;
  }
  if (deviceAction.action !== 'CALL') {
    const [words = ''] = introduction.exec(rest) ?? [];
    // "Text Sinéad to let her know" contains no text.
    const text = rest
      .slice(words.length)
      .trim()
      .replace(/^(?:to )?let (?:him|her|them) know\b[\s.!]*(?:that )?/i, '');
    const isQuoted = /(?:that|say|saying|them|him|her|:)\s*$/i.test(words);
    const isDescription = (deviceAction.action === 'SMS' ? textDescription : description).test(text);
    if (text && (isQuoted || !isDescription)) deviceAction.text = text;
    else if (describesSomething(text)) result.ignoredConditions = [text];
    return;
  }
  const [spokenCondition = ''] = rest.split(/\b(?:about|re|regarding|to|and|because)\b/i);
  // Also finds the number in "call the landline of Aoife".
  const spokenNumber = `${query.slice(0, name?.beginOffset ?? 0)} ${spokenCondition}`;
  const numbers = findNumbers(
    spokenNumber,
    deviceAction.attributes?.filter((attribute) => row?.get(attribute)),
  );
  if (numbers.length > 0) deviceAction.attributes = numbers;
  const condition = numbers.length > 0 ? spokenCondition.replace(kindOfNumber, '') : spokenCondition;
  const words = (condition.match(/[\p{L}\p{N}]+/gu) ?? []).filter((word) => !hasWordStart(recordText, word));
  if (describesSomething(words.join(' '))) result.ignoredConditions = [condition.trim()];
}
