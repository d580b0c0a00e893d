import type { Words } from './words.ts';

const it = '(it|that|this|them)';
const mark = `(make|mark|flag|set|treat|put) ${it} [down] [as]`;
const itIs = "[because] (it's|that's|they're|it is) [very|really|quite|fairly]";

/** Words at the end of a request that change nothing. */
export const courtesies: Words = {
  courtesy: [
    "<[and|if|so] (that's|that is|it's) (ok|okay|alright|all right|fine|possible|all|it|everything|grand|perfect|great) [with you|for now|for today]>.",
    "<(when|if|whenever) you (can|get a (chance|minute|second|moment)|have (time|a (minute|second|moment))|don't mind|would|could)>.",
    '<for now>.',
    "<[i'm|i] (not sure|don't know|no idea) (who|what|when|how much|which) [it is] [yet]> [{rank} [one]].",
    '<[and] (no|there is no) (rush|hurry)>.',
    `<and (save|store|keep) ${it} [for me]>.`,
    "<and (don't (forget|let me forget) [(it|that|about (it|that))]|do (it|that) for me)>.",
    `<and (add|put|save|stick|pop|throw) ${it} [down] (to|on|in|into|onto) (my|the) (list|tasks|task list|to-do list|to-dos|diary|calendar|system|crm)>.`,
    '<[and] (ok|okay|alright|please|thanks|thank you|thx|ta|cheers) [a lot|{amount}|very much|so much|again|mate|pal|man|lads|will you]>.',
  ],
};

/**
 * Instructions that users add to a request for a new record, as in "remind me to call Una on Friday and make it urgent".
 * They don't belong to its text.
 */
export const instructions: Words = {
  /** Priorities. A day can follow. */
  high: [
    `<[and|but] [${mark}|${itIs}|as] [a] (urgent|important|(high|top) priority|priority high|a priority|critical)> [{day}] [{time}] [remind me].`,
    '<[and] (asap|as soon as possible)>.',
  ],
  medium: [
    `<[and|but] [${mark}|${itIs}|as] ((medium|normal) priority|priority (medium|normal))> [{day}] [{time}] [remind me].`,
  ],
  low: [
    `<[and|but] [${mark}|${itIs}|as] (low priority|priority low|not urgent|not important)> [{day}] [{time}] [remind me].`,
  ],
  /** The record to which the new one belongs. */
  record: [
    `<[and] (put|file|attach|add|save|tie|log|keep) ${it} (under|against) …>.`,
    `<[and] (put|file|attach|add|save|tie|log|keep) ${it} (to|on|onto|with|for|in) {typedRecord}>.`,
    `<[and] (link|connect|attach|tie) ${it} (to|with) …>.`,
  ],
  /** Instructions that the service doesn't know. Answers mention them. */
  unknown: [
    `<[and|then] (assign|delegate|tag|label|flag|mark|pin|categorize|categorise|colour|color|star) ${it} …>.`,
    `<[and|then] (flag|pin|star|share) ${it}>.`,
    '<[and] make (it|that|this) (private|public|recurring|visible …|a …)>.',
  ],
};

/**
 * The same after a topic or a name, as in "a visit to Una about the doors and let her know". These contain no verbs, so a
 * verb always begins an instruction.
 */
export const furtherInstructions: Words = {
  invited: ['<and (invite|include|add|bring [in|along]|copy in|cc) {name} [as well|too|along]>.'],
  unknown: [
    '<and [also|then] (remind me|(create|add|book|schedule|set up|make|log|put in) (a|an|another)) …>.',
    '<and [also|then] (let|tell|notify|inform|text|message|email|call|ring|phone|send|share|forward|show|attach|upload|copy|cc|print|make sure|check|ask|give) …>.',
  ],
};

const inTask = (priority: string): readonly string[] => [
  `({exactDay}|{exactTime}) <[and] [${mark}|${itIs}|as] ${priority}> …`,
  `<${priority}> [and] (use|{taskVerb}) …`,
];

/**
 * The same in or after the text of a task. It can contain several verbs, as in "call Una and send her the quote", but
 * no other meeting or message after its day.
 */
export const instructionsInTask: Words = {
  /** Dictated priorities, as in "order seals by Friday high priority use the old part number". */
  high: inTask('((high|top) priority|priority high|urgent)'),
  medium: inTask('((medium|normal) priority|priority (medium|normal))'),
  low: inTask('(low priority|priority low|not urgent)'),
  unknown: [
    "({exactDay}|{exactTime}) <and [also|then] (text|message|email|tell) ({name}|him|her|them) [now] (that|saying|i'm|i am|i'll|i|we're|we) …>.",
    '({exactDay}|{exactTime}) <and [also|then] let ({name}|him|her|them) know [that] …>.',
    '{exactDay} [{time}] <and [also|then] {taskVerb} … {exactDay} [{time}]>.',
    '{word}: <[and|then|also] [a|another] {plainMeeting} (with|to|at) … {exactDay} [{time}]>.',
  ],
};
