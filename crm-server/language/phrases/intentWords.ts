/*
 * Lists the phrases by which a user's words are sorted into what the app should do, as plain
 * tables without functions of their own. Wording that only introduces a request is kept apart from
 * the requests, which are grouped under the name of their intent, while short replies and words
 * that lean on the previous answer have separate tables. Groups overlap on purpose: "Remind me
 * what" and "New Ross" stand under `nothing`, although "remind me" and "New" would create a
 * record, and "Don't call" stands under `None` beside the plain "Call". A broader or shorter
 * phrase in one group can therefore reach sentences meant for another.
 */
import type { Words } from './words.ts';

/** Words before a request, which don't change what the user wants. */
export const politeWords = [
  '(please [to]|can you|could you|would you|will you|can i|could i|can we|could we)',
  '(hi|hey|hello [there]|great|thanks|actually|yes|no|wait|sorry|also)',
  "(i|we|i'd|we'd) (want to|need to|have to|would like to|like to)",
  "let's",
  "<[(i|we|i've|we've|i have|we have)] [just] [got] (a|an)> new",
];

const atTime = '… {exactTime}';
/**
 * Occasions that can begin a request without any verb, as in "lunch with Una" and then a time. The
 * phrase that uses them also needs "with" or "at" and the ending from `atTime`, because a bare
 * "meeting" or "visit" could just as well belong to a question. The outer parentheses keep the
 * alternatives together when the text is inserted between "[A|An]" and "(with|at)". A word added
 * here works only in that phrase; the ones with "reminder", "task" or "appointment" spell out
 * their own lists.
 */
const aMeeting = '(meeting|visit|lunch|coffee|breakfast|dinner|demo)';

/** Intents, by the name that the app knows. */
export const intentWords: Words = {
  'Sales Briefing': ['brief', 'briefing', 'start my day'],
  Help: [
    '(Help|What can (i|you))',
    'How (do|can|could|would|should) (i|we) (create|add|log|make|change|edit|attach|use)',
    'What happens if',
  ],
  None: [
    "(Don't|Never|No need to|Stop) (remind|create|add|log|book|schedule|call|phone|ring|text|email|send|move|change|cancel|delete)",
  ],
  // Questions that begin like requests
  nothing: [
    'Cancel (it|this|that).',
    '(Move|Push) on',
    "Remind me (what|which|who|where|how many|how much|when (is|was|do|does|did)|when's)",
    '(Call|Phone|Email|Mail|E-mail) (report(s)|number|address|addresses|with|calls)',
    'Make my',
    'New Ross {word}.',
    'New Ross … (accounts|customers|clients|companies|prospects|contacts|deals|opportunities|leads|tasks)',
    'New (accounts|customers|clients|contacts|deals|leads|tasks)',
    'Add (it|them|these|those|that|this) [all] up',
  ],
  'Delete Sales Records': [
    '(Clear|Free up|Empty) (my|the)',
    '(Move|Push|Postpone|Reschedule|Shift|Delay) everything',
    '(Delete|Remove|Erase|Undo|Revert|Convert|Merge|Assign)',
    'Cancel ({word}|{exactDay})',
    '(to|from|as a|as an) [my|the] (favorite(s)|favourite(s))',
    'Turn … into',
  ],
  'Scan Card': ['scan … card'],
  'Attach File': ['(Attach|Upload)'],
  'Update Sales Records': [
    '(Edit|Change|Update|Move|Reschedule|Postpone|Delay|Mark|Push|Shift)',
    '(Bring|Pull|Put) (it|this|that|them|the|my|our|{name}) … (forward|back|off|earlier|later)',
    '(Bring|Pull|Put) (forward|back|off) (it|this|that|them|the|my|our)',
    'Set (its|her|his|their|the)',
    "(Make|Close|Complete|Finish|Rename) (it|this|that|the|my|next|{exactDay}'s)",
    '(His|Her|Their|Its|The) [{word}] {word} (is|are) [now] ({address}|{phone})',
    'Call it {word}',
    "(It's|It has been|That's|That has been) (moved|pushed|postponed|rescheduled|changed|slipped)",
  ],
  'Create Sales Records': [
    '(Create|Add|Make|Log|Jot down|Write down|Meet|Plan a|Plan an|Arrange|Schedule|Book|Pencil|Set up)',
    "(Remind|Remember to|Don't forget to)",
    '(Note (that|down|for|to|on|about)|Quick note|Write [a|an] [quick] note)',
    `(See|Visit) ${atTime}`,
    `(I'm|I am|We're|We are) (meeting|seeing|visiting) ${atTime}`,
    `[A|An] ${aMeeting} (with|at) ${atTime}`,
    '(Set|Give|Make) [me] (a|an) [{word}] (reminder|task|to(-)do|call|meeting|appointment|visit)',
    '[I] need (a|an) [{word}] (reminder|task|appointment|meeting|visit)',
    'Put (a|an|in|down|{word} [{word}] [{word}] (in|down) for)',
    '[A|Another] [quick|new] (task|to(-)do|note|reminder|call report|visit report): ',
    '[A|Another] [quick|new] (task|to(-)do|note|reminder|call report|visit report) to',
    '(Appointment|Meeting|Visit): ',
    'New',
    '(create|log|add|book|schedule) (a|an|one|this|that)',
    'remind me',
  ],
  Call: [
    '(Call|Phone|Ring|Dial|Talk to|Speak to)',
    '(Give|Get) … (a|an) (ring|call|bell|shout|buzz|tinkle)',
    '(Give|Get) … on the (phone|line)',
  ],
  'Send Email': ['(E-mail|Email|Mail|Write to)', '(Send|Write) [{word}] [{word}] (a|an) (e-mail|email|mail)'],
  'Send SMS': ['(Text|SMS)', '(Send|Write) … (a|an) (text|sms|message)'],
};

/**
 * Requests that the app can't carry out. Without these, their words would be searched for. Shorter ones such as "save
 * it" can be answers.
 */
export const unsupportedRequests: readonly string[] = [
  '(Swap|Exchange|Transfer|Copy|Duplicate|Export|Import|Print|Archive|Approve|Block|Unblock|Lock) {word}',
  'Set {word} {word}',
  'Set (an|the|my) (alarm|timer)',
  '(Close|Finish|Complete|Move|Push) (all|everything)',
  'Put … on hold',
  'Take {name} off (the|my|our)',
  '(Write|Prepare|Raise|Issue|Open|File) (a|an) (quote|offer|invoice|credit|order|complaint|ticket|case|claim)',
  'Save (it|this|that|them) (as|to|in) [a|my|the] {word}',
];

/** The same for questions, which can contain any of these words. */
export const contextWords: Words = {
  // "What else is there?"
  nothing: ['(is|are|was|were) there.'],
  'Get Another': ['another'],
  'Smart List': ['smart list(s)'],
  'Get In Context': [
    '(her|his|him|their|its|related)',
    '(with|for|about|on|to|sell|sold|see(ing)|meet(ing)|visit(ing)) (them|it|(that|this) one)',
    '(with|for|about|on|to|sell|sold|see(ing)|meet(ing)|visit(ing)) (that|this).',
    '(does|do|has|have) (he|she|they)',
    '(work(s)|know [anyone|anybody]|contacts|people|deals|opportunities|leads|tasks|visits|meetings|appointments) there',
    'there [next|{exactDay}].',
  ],
};

/** Words for answers to a question of the app. */
export const answerWords: Words = {
  YES: [
    "(Yes|Yep|Yup|Yeah|Sure|Ok|Okay|Do it|Save [it]|Go ahead|Correct), [(save|do) (it|that|this)|go ahead|please|thanks|thank you], [(it|that) (is|looks|sounds|would be)|that's|it's], [correct|right|fine|good|perfect|great|lovely|ok|okay|it].",
  ],
  NO: [
    "(No|Nope|Not now|Don't [save (it|that)]|I changed my mind|I've changed my mind), [thanks|thank you|[i] don't [want to save|save] [it|that]].",
  ],
};
