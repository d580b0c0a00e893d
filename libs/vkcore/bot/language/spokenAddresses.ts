const emailPattern = /[^\s@<>,;]+@[^\s@<>,;]+\.[\p{L}\d]{2,}/u;
/** Other long numbers may be amounts, dates or the numbers of orders. */
const longNumberPattern =
  /(?<=\b(?:call|phone|mobile|ring|dial|text|sms|message|number|to|on|at)\s+\(?)(?!\d{4}-\d{2}-\d{2})\+?\d(?:[\s()/.-]{0,2}\d){4,}/iu;
/** Short numbers, such as 112, only count directly after the verb, because company names can contain some. */
const shortNumberPattern = /(?<=\b(?:call|phone|ring|dial|text|sms|message) )\d{3,4}(?![\p{L}\d])/iu;

/** Returns the phone number or email address that the user has said. */
export const findSpokenAddress = (action: string, utterance: string): string | undefined =>
  action === 'EMAIL'
    ? emailPattern.exec(utterance)?.[0]
    : (longNumberPattern.exec(utterance) ?? shortNumberPattern.exec(utterance))?.[0];
