import type { Phrases } from './phrases.ts';

/** The last table: requests after words that don't change them, and some single ones. */
export const other: Phrases = {
  '{requestVerb} …': ['(no|sorry|actually|wait), i (mean|meant), {requestVerb} …'],
  'Create {aTask} …': ['(no|sorry|actually|wait), i (mean|meant) {aTask} …'],
  '{change} …': ['{name} (says|said) (yes|no|ok|okay), {change} …'],
  // "She can't, make it 12"
  '{moveIt} …': ["(i|we|he|she|it|they|{name}) (can't|won't|isn't|is|was|has|wants) [{word}] [{text}]: {moveIt} …"],
  // "Not him, the one in Killarney"
  'the …': ['[no], not (him|her|them|it|that|this) [one], the …'],
  '…': ['[no], not (him|her|them|it|that|this) [one]: …'],
  'book it at {plainHour}': ['book [it] [for] {plainHour}'],
  'Attach a {attachment} to …': ['(add|put|stick|save) (a|an|the|this|that|my|some|these) {attachment} (to|on|in) …'],
  'Remind me {moment} to …': ['remind me [{moment}], that i (must|have to|need to|should|will) …'],
};
