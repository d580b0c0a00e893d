import { findOwnText } from './entities/ownText.ts';
import { courtesies, furtherInstructions, instructions, instructionsInTask } from './phrases/instructions.ts';
import { Sentence } from './phrases/sentence.ts';
import { findValues, type WordFinders } from './phrases/words.ts';

const polite = findValues(courtesies);
const known = findValues(instructions);
const further = findValues(furtherInstructions);
const inTask = findValues(instructionsInTask);

/** Matches "high priority" after "ask Una for the drawings by Friday". */
const priority = /^(?:and )?(?:high|top|medium|normal|low) priority\b/i;

interface Instruction {
  /** Key in the tables. */
  readonly meaning: string;
  readonly words: string;
}

interface SplitRequest {
  readonly request: string;
  readonly added: readonly Instruction[];
}

/**
 * Matches words before the last ones that make them a part of the text, as in "tell her it's urgent" or "ask if it's
 * ok".
 */
const openClause = /\b(?:(?<!^)tell|say|ask|whether|if|(?:check|see|confirm) (?:if|that|with))\b[^,]*$/i;
const openPhrase = /\b(?:is|are|was|be|the|an?|very|so|too|more|not|that)$/i;
/** Matches "and make it urgent", which can follow any text. */
const command = /^(?:(?:and|then|but) )?(?!if\b)\p{L}+ (?:it|that|this|them)\b/iu;

function takeInstructions(text: string, table: WordFinders): SplitRequest {
  const sentence = new Sentence(text);
  for (const [meaning, find] of table) {
    for (const { from, words } of find(sentence.text)) {
      const request = sentence.wordsBetween(0, from);
      const isText =
        openPhrase.test(request) || (openClause.test(request) && !command.test(words) && !priority.test(words));
      if (isText || !request.includes(' ')) continue;
      const end = from + words.length;
      const text = sentence.wordsBetween(end, sentence.text.length).trim();
      // Words after a priority in a task are another part of its text.
      const separator = table === inTask && !/^and\b/i.test(text) ? ', ' : ' ';
      const rest = takeInstructions(`${request}${text && separator}${text.replace(/^[,;.\s]+/, '')}`, table);
      return { ...rest, added: [...rest.added, { meaning, words: sentence.wordsBetween(from, end) }] };
    }
  }
  return { request: text, added: [] };
}

const types = Object.entries({
  task: /\b(?:task|to-?do|remind(?:er)?)\b/i,
  text: /\b(?:notes?|comment|log|reports?)\b/i,
  appointment: /\b(?:meeting|appointment|visit|call|lunch|breakfast|dinner|coffee|demo|review|survey)\b/i,
  other: /\b(?:lead|deal|opportunity|contact|account|customer|client|prospect|company)\b/i,
});

const findType = (request: string) => {
  const description = request.slice(0, findOwnText(request)[0]);
  return types.find(([, words]) => words.test(description))?.[0];
};

/** A request for a new record, without the instructions that follow its text. */
export interface PlainCreation {
  readonly request: string;
  readonly omittedWords: readonly string[];
}

const taskWord = /\b(?:task|to-?do|reminder)\b/i;

/** Writes "on Friday, remind me to …" and "new task …" as "create a task …". */
const toTask = (request: string): string =>
  request
    .replace(/^([^,]{2,30}), remind me (?=to )/i, 'create a task $1 ')
    .replace(/^remind me (?:(.*?) )?(?=to )/i, (_, moment?: string) => `create a task ${moment ? `${moment} ` : ''}`)
    .replace(/^(?:\p{L}+ )?(?:an? )?(?:new )?(?=(?:task|to-?do|reminder)\b)/iu, 'create a ');

/** Writes the priority and the related record at places where they don't belong to the text. */
function addInstruction(request: string, type: string, { meaning, words }: Instruction): string | undefined {
  const isTask = type === 'task';
  if (isTask && meaning === 'record') {
    const [, record = ''] = /(?:under|to|on(?:to)?|against|with|for|in) (.+)$/i.exec(words) ?? [];
    return toTask(request).replace(taskWord, (task) => `${task} for ${record}`);
  }
  if (isTask && /^(?:high|medium|low)$/.test(meaning))
    return taskWord.test(toTask(request))
      ? toTask(request).replace(taskWord, (task) => `${meaning} priority ${task}`)
      : undefined;
  if (type !== 'appointment') return undefined;
  const start = /(?:\s(?:about|to|regarding|re|called|named|titled|saying))?[\s:]*$/i.exec(
    request.slice(0, findOwnText(request)[0]),
  );
  const insert = (text: string) => request.slice(0, start?.index) + text + request.slice(start?.index);
  if (meaning === 'high') return insert(', urgent');
  return meaning === 'invited'
    ? insert(words.replace(/^.*?(?:invite|include|add|along|copy in|cc|bring) /i, ' and '))
    : undefined;
}

function addInstructions(plain: string, type: string, instructions: readonly Instruction[]): PlainCreation {
  const omittedWords: string[] = [];
  let request = plain;
  for (const instruction of instructions) {
    const changed = addInstruction(request, type, instruction);
    if (changed) request = changed;
    else omittedWords.push(instruction.words.replace(/^(?:and|then|also) /i, ''));
  }
  return { request, omittedWords };
}

/**
 * Reads a request for a new record with instructions after its text, as in "remind me to call Una and make it urgent".
 * `toPlainRequest` is for the request itself. Undefined for other utterances.
 */
export function readCreation(
  spoken: string,
  toPlainRequest: (text: string) => string,
  isCreation: (request: string) => boolean,
): PlainCreation | undefined {
  const { request: text } = takeInstructions(spoken, polite);
  const first = takeInstructions(text, known);
  const read = (request: string) => {
    const plain = toPlainRequest(request);
    return { plain, type: isCreation(plain) ? findType(plain) : undefined };
  };
  const others = [
    [further, ['appointment', 'other']],
    [inTask, ['task']],
  ] as const;
  for (const [table, possibleTypes] of others) {
    const { request, added } = takeInstructions(first.request, table);
    if (added.length === 0) continue;
    const { plain, type = '' } = read(request);
    if (possibleTypes.some((each) => each === type)) return addInstructions(plain, type, [...added, ...first.added]);
  }
  if (first.request === spoken) return undefined;
  const { plain, type } = read(first.request);
  // In "note for Una: she wants it asap", the last word belongs to the note.
  if (type === 'text') return { request: toPlainRequest(text), omittedWords: [] };
  return type ? addInstructions(plain, type, first.added) : undefined;
}
