import { correctSpelling } from './spelling.ts';
import { amountWords } from './spokenAmounts.ts';
import { dayWords, lengthWords, timeWords } from './spokenTimes.ts';

const isolate = (pattern: string) => `(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`;

/** Verbs of the requests that are rewritten, with their forms after "would you mind". */
const commands: Readonly<Record<string, string>> = {
  add: 'adding',
  arrange: 'arranging',
  book: 'booking',
  call: 'calling',
  create: 'creating',
  dial: 'dialing',
  email: 'emailing',
  enter: 'entering',
  give: 'giving',
  log: 'logging',
  make: 'making',
  message: 'messaging',
  note: 'noting',
  organize: 'organi[sz]ing',
  pencil: 'penciling',
  phone: 'phoning',
  plan: 'planning',
  put: 'putting',
  remind: 'reminding',
  ring: 'ringing',
  schedule: 'scheduling',
  send: 'sending',
  set: 'setting',
  text: 'texting',
  write: 'writing',
};
const plainVerbs = Object.keys(commands).join('|');
const gerunds = Object.values(commands).join('|');
const addingVerbs = 'throw|pop|stick|slot|squeeze|drop|fit|organi[sz]e|line|sort|fix|enter|do|need|want|put';

/** Polite or hesitant words before a request. */
const courtesy = [
  'please(?: to)?|kindly|possibly|perhaps|maybe|just|also|quickly|ok(?:ay)?|so|right|well|now|then|and|hi|hey|hello|there|listen|look|oh|ah|er+m?|um+|eh+|great|thanks|sorry|good (?:morning|afternoon|evening)',
  "(?:can|could|would|will|might) (?:you|u|ye|i|we)(?: be able to| be so kind as to)?|(?:you|we) (?:can|could|would|might)|(?:would|do) you mind|let['’]?s|let me",
  '(?:is there )?any chance (?:that )?(?:you (?:can|could)|of)|would it be possible (?:for you )?to|do me a favou?r(?: and)?',
  "if (?:it['’]?s|it is) not too much (?:trouble|bother)|if you (?:don['’]?t mind|can|could|have a (?:minute|moment|second))|when you (?:get|have) a (?:chance|minute|moment|second)",
  "i was (?:just )?wondering (?:if|whether)|i(?:['’]?d| would) (?:really )?(?:appreciate it|be (?:very )?grateful) if|it would be (?:great|good|nice|lovely) if",
  "(?:i|we)(?:['’]?d| would)? (?:really )?(?:want|wanted|need|like|love)(?: you)?(?: to)?|what i (?:need|want|['’]?d like)(?: from)?(?: you)? to do is(?: to)?|(?:i )?(?:want|need) to",
].join('|');
const courtesyPattern = new RegExp(
  `^\\s*(?:(?:${courtesy})(?![\\p{L}\\p{N}'’])[\\s,.!:–-]*)+(?=(?:(?<plain>${plainVerbs}|${addingVerbs})|(?<gerund>${gerunds}))(?![\\p{L}\\p{N}'’]))`,
  'iu',
);

/** Removes the words before "book a visit" in "I was wondering if you could book a visit". */
function withoutCourtesy(text: string): string {
  const match = courtesyPattern.exec(text);
  if (!match) return text;
  const request = text.slice(match[0].length);
  const { gerund } = match.groups ?? {};
  const verb = gerund && Object.entries(commands).find(([, form]) => new RegExp(`^${form}$`, 'i').test(gerund))?.[0];
  return verb ? verb + request.slice(gerund.length) : request;
}

const obligation =
  "(?:(?:i|we)(?:['’]?(?:ve|ll)| have| will)?(?: got)? )?(?:have to|need to|needs? 2|must|gotta|got to|to) ";
const question = 'what|when|who|whom|which|where|why|how|did|do|does|is|are|was|have|has';
const creation = 'create|add|make|book|schedule|plan|log|remind|set|put|new';
/** Finds requests that end with "remind me", as in "ring Gerard, remind me on Thursday". */
const reminder = new RegExp(
  `^(?:${obligation})?(?!(?:please|can|could|would|${question}|${creation})\\b)(.{4,}?)[\\s,.;–-]+(?:so |and |can you |please )*(?:remind me(?<moment> (?:on|at|in|by|tomorrow|today|next|this|${dayWords})\\b.*?)?|don['’]?t let me forget|(?:stick|put|add|throw|pop) (?:that|it) (?:on|in|to) (?:the|my) (?:list|tasks?|to-?dos?))(?: about it| please| thanks| x+)*[\\s.!]*$`,
  'isu',
);

const meeting = '(?:meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo)';
const addition = new RegExp(
  `^(?:${addingVerbs})(?: me)?(?: in| up| out| down| on)? (?=(?:an?|another) (?:[\\p{L}-]+ ){0,2}(?:${meeting}|task|to-?do|reminder|note|call)\\b)`,
  'iu',
);
const shortTask =
  /^(?:(?:an? |new )*(?:task|to-?do|job)(?:\s*[:–-]\s*|\s+)(?=(?:call|ring|phone|text|email|order|buy|send|check|get|pay|pick|book|bring|write|fix|ask|collect|prepare)\b))/i;
const capitalTask = /^TASK\s+(?!LIST\b)(?=\p{L})/u;
const shortMeeting = new RegExp(
  `^(?:an? |new )*(?<type>${meeting})(?:(?<colon>\\s*[:–-]\\s*)|\\s+)(?:(?:with|w)\\s+)?(?!(?:with|at|to|for|on|about|in|from|by|and|is|the|next|last|this|report|\\d|${dayWords})(?![\\p{L}\\p{N}]))(?=\\p{L})`,
  'iu',
);
const time = new RegExp(`${isolate(timeWords)}|(?:${isolate(dayWords)}) \\d{1,2}(?:[.:]\\d\\d)?(?=[\\s,.]|$)`, 'iu');

/** Matches the beginning of "I think we may have a new lead …". */
const discovery =
  /^(?:(?:so )?i (?:think|believe|reckon|guess) )?(?:we|i|there)(?:['’]?(?:ve|s|ll)| may| might| could| will| is| have| be| got| just)+ (?=an? new (?:lead|deal|opportunity|contact|customer|account)\b)/i;
/** Finds the parts of "cold room for Tralee Cider, 50k, new deal closing on Friday". */
const typeAtEnd = new RegExp(
  `^(?!(?:${question}|${creation}|show|find|any|my)\\b)([^.?!]+?),\\s*(?:an? )?new (lead|deal|opportunity)((?: closing .*)?)[\\s.!]*$`,
  'i',
);
/** Finds the thing in "put the ice order on my list". */
const listed =
  /^(?:add|put|stick|throw|pop) (?!(?:an?|the|another|in|down|it|this|that)\b)(.{3,}?) (?:to|on|onto|in) (?:my|the) (?:to-?do )?list(?:,? please)?[\s.!]*$/i;
/** Finds calls that have to wait, as in "call Eoin on Friday". Nobody wants to call him now. */
const laterCall = new RegExp(
  `^(?=(?:(?:call|ring|phone)(?: \\p{L}[\\p{L}’'-]*){1,3}?|give(?: \\p{L}[\\p{L}’'-]*){1,3}? an? (?:call|ring|buzz|shout|bell)),? (?:on |by )?(?!today|tonight|yesterday|last|the day before|this morning)(?:${dayWords})(?:[\\s,.!]*$|,? (?:at|about|re|regarding|to)\\b))`,
  'iu',
);

/** Rewrites short forms of requests for new records, such as "task: order ice" or "throw in a meeting with Ana". */
function withCommand(text: string): string {
  const reminded = reminder.exec(text);
  if (reminded?.[1]) return `Remind me${reminded.groups?.moment ?? ''} to ${reminded[1]}`;
  const [, description, newType, details = ''] = typeAtEnd.exec(text) ?? [];
  if (newType) return `Create a new ${newType} ${description}${details}`;
  const [found] = discovery.exec(text) ?? [];
  if (found) return `Create ${text.slice(found.length)}`;
  if (laterCall.test(correctSpelling(text).text)) return `Remind me to ${text}`;
  const [, entry] = listed.exec(text) ?? [];
  if (entry) return `Add ${entry} to my tasks`;
  const [added] = addition.exec(text) ?? [];
  // In "pop in a task for today - order ice", the dash begins the text.
  if (added) return `Create ${text.slice(added.length).replace(/^([^:]{4,40}?) [-–] /, '$1: ')}`;
  const [job] = /^(?:an? )?job (?=for [^:]{2,30}:)/i.exec(text) ?? [];
  if (job) return `Create a task ${text.slice(job.length)}`;
  const [task] = capitalTask.exec(text) ?? shortTask.exec(text) ?? [];
  if (task) return `Create a task to ${text.slice(task.length)}`;
  const { 0: beginning, groups: parts } = shortMeeting.exec(text) ?? {};
  const isNew = parts?.colon || (time.test(correctSpelling(text).text) && !text.trim().endsWith('?'));
  if (beginning && isNew) return `Create a ${parts?.type?.toLowerCase()} with ${text.slice(beginning.length)}`;
  const [note] = /^note (?=(?!for\b|to\b|on\b|that\b|down\b)[^:]{2,50}:)/i.exec(text) ?? [];
  return note ? `Add a note for ${text.slice(note.length)}` : text;
}

const strongRetraction =
  "i mean|i meant|make that|scratch that|or rather|my mistake|(?:no|sorry|oh|actually|hang on|hold on|wait)[\\s,.!–-]+(?:no|sorry|wait|actually|hang on|hold on|make it|it['’]s)";
const retraction = new RegExp(
  `(?:\\s*[,.;–-]+\\s*(?:no(?! (?:rush|hurry|problem|worries|need|bother|matter|idea)\\b)|nope|nah|sorry|wait|hang on|hold on|actually|rather|oops|correction)|\\s+(?:${strongRetraction}))(?![\\p{L}\\p{N}])(?:[\\s,.!–-]+(?:no|sorry|wait|actually|hang on|hold on|i mean|i meant|make (?:it|that)|it['’]s|oh|that['’]s)(?![\\p{L}\\p{N}]))*[\\s,.!–-]+(?:(?:on|at|for|with|to|by|from) )?`,
  'giu',
);

const personVerbs = 'call|ring|phone|text|email|message|meet|see|visit|ask|tell|with|for';
const calendarNames =
  'monday|tuesday|wednesday|thursday|friday|saturday|sunday|january|february|march|april|may|june|july|august|september|october|november|december';
const capitalizedCalendarNames = calendarNames.replace(/(?<=^|\|)\p{L}/gu, (letter) => letter.toUpperCase());
const capitalizedName = `(?!(?:${capitalizedCalendarNames}|I['’]\\p{L}+)\\b)\\p{Lu}[\\p{L}’'-]+`;
const capitalizedNames = `${capitalizedName}(?: ${capitalizedName})*`;
const afterName = `on|at|about|for|to|by|in|from|next|this|the|today|tomorrow|${calendarNames}`;
const plainName = `(?!(?:${afterName})\\b)\\p{L}[\\p{L}’'-]+`;
const hourOrNumber =
  '(?:\\d+(?:[.,:]\\d+)*(?:st|nd|rd|th)?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)';

interface Range {
  readonly from: number;
  readonly to: number;
}

function findLast(pattern: string, text: string, flags = 'giu'): Range | undefined {
  const match = [...text.matchAll(new RegExp(isolate(pattern), flags))].at(-1);
  return match && { from: match.index, to: match.index + match[0].length };
}

/** Finds a value of the same kind as the one at `start`, in the text before it. */
function findRetracted(
  text: string,
  end: number,
  start: number,
): readonly [retracted: Range, value: Range, preposition?: string] | undefined {
  const before = text.slice(0, end);
  const readHere = (pattern: string, flags = 'iuy') => {
    const sticky = new RegExp(`(?:${pattern})(?![\\p{L}\\p{N}])`, flags);
    sticky.lastIndex = start;
    const match = sticky.exec(text);
    return match && { from: start, to: start + match[0].length };
  };
  for (const pattern of [dayWords, amountWords, lengthWords, timeWords]) {
    const [value, retracted] = [readHere(pattern), findLast(pattern, before)];
    if (value && retracted) return [retracted, value];
  }
  const number = readHere(hourOrNumber);
  if (number) {
    const [lastNumber, lastTime] = [findLast(hourOrNumber, before), findLast(timeWords, before)];
    // "At half two, no, three" means three o'clock.
    const isRelative =
      lastTime && lastTime.to === lastNumber?.to && /half|past|\S to /i.test(text.slice(lastTime.from, lastTime.to));
    return isRelative ? [lastTime, number, 'at '] : lastNumber && [lastNumber, number];
  }
  const name = readHere(capitalizedNames, 'uy');
  const names = [...before.matchAll(new RegExp(isolate(capitalizedNames), 'gu'))].filter(({ index }) => index > 0);
  const [onlyName] = names;
  if (name && onlyName && names.length === 1) {
    return [{ from: onlyName.index, to: onlyName.index + onlyName[0].length }, name];
  }
  // Names without capitals can be any words.
  if (!new RegExp(strongRetraction, 'iu').test(text.slice(end, start))) return undefined;
  const newName = readHere(`${plainName}(?: ${plainName}){0,2}(?=[\\s.!]*$| (?:${afterName})\\b)`);
  const previousName = findLast(`(?<=\\b(?:${personVerbs}) )${plainName}(?: ${plainName})?$`, before);
  return newName && previousName ? [previousName, newName] : undefined;
}

/** Applies corrections within an utterance: "call Aoife, no sorry, Gerard on Friday" becomes "call Gerard on Friday". */
function withoutRetractions(written: string): string {
  const { text, toOriginal } = correctSpelling(written);
  for (const { 0: words, index } of text.matchAll(retraction)) {
    const found = index > 0 ? findRetracted(text, index, index + words.length) : undefined;
    if (!found) continue;
    const [retracted, value, preposition = ''] = found;
    const writtenPart = (from: number, to: number) => written.slice(toOriginal(from), toOriginal(to));
    const before = writtenPart(0, retracted.from) + preposition;
    const after = writtenPart(retracted.to, index) + writtenPart(value.to, text.length);
    return withoutRetractions(before + writtenPart(value.from, value.to) + after);
  }
  return written;
}

/**
 * Turns a request in free words into a plain one: applies the user's own corrections, removes polite words, and begins
 * with a usual command. Returns other utterances unchanged.
 */
export const toPlainRequest = (written: string): string => withCommand(withoutCourtesy(withoutRetractions(written)));
