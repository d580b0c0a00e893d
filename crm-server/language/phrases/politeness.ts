import type { Phrases } from './phrases.ts';

/** Polite or hesitant words around what the user wants. */
export const politeness: Phrases = {
  thanks: [
    "[many] (thanks|thank you|cheers) (a lot|{amount}|very much|so much|again|mate|for that|for your help), [that's great|great|perfect|bye|goodbye|that's all]",
    "(thanks|thank you|cheers), (that's (great|grand|perfect|all|it|lovely|brilliant|fine)|great|perfect|bye|goodbye)",
    "[no], [thanks|thank you], that's (all|it|everything) [for now|for today], [thanks|thank you]",
  ],
  'show me {text}': [
    "(i'd|i should|i was hoping to) (like|love) to (see|look at|view) [a list of] {text}",
    '(may|can|could) i (see|have) [a|the] [list of] {text}',
    '[morning|afternoon], (make|create|draw up|prepare|get|give|print|i need|i want|we need) [me] a list of {text}',
  ],
  'remind me {text}': ['would you mind reminding me {text}'],
  'call {text}': ['would you mind (calling|ringing|phoning) {text}'],
  'send {text}': ['would you mind sending {text}'],
  'create {text}': ['would you mind (creating|adding|making|booking|arranging|setting up) {text}'],
  '{wish}': [
    '(good morning|good afternoon|good evening|hello|hi|hey|excuse me|dear) [there], {wish}',
    '(by the way|before i forget|i nearly forgot|i almost forgot|one more thing|quick one), {wish}',
    "[yes|yeah|ok], that's (the one|him|her|them|it|right|correct), {wish}",
    "[oh|no|sorry|oops], [that's|it's|it is] [the] wrong (day|date|time|hour|amount|price|length), [it's|it should be|should be|i meant] {wish}",
    "(that's|it's) too (much|high|low|long|short|late|early|expensive), {wish}",
    "(if you don't mind|if possible|if you can|when you get a chance|when you have a minute), {wish}",
    "[i'm] [so|very|really] sorry, ((can|could|would|will) you [please]|please) {wish}",
    '(thanks|thank you) [very much|so much], {wish}',
    "(i'm afraid|i think i should|i think we should|maybe we should|i believe) {wish}",
    '(can|could|would|will) (you|u) [be able to] [please|kindly|possibly|quickly|just|also|maybe] {wish}',
    "(i'd like|i'd appreciate it if|i want|i need) you [to|could] {wish}",
    'i was [just] (wondering|hoping) [if|whether] you (could|can|would) [possibly] {wish}',
    '(is it|would it be) possible [for you] to {wish}',
    '[is there] any chance [that] you (can|could) {wish}',
    '[have you] got ({length}|a second) to {wish}',
    'would you be (so kind|kind enough) [as] to {wish}',
    'do me a favor, {wish}',
    'please [to] {wish}',
  ],
  '{question}': ['i was [just] wondering {question}'],
  '{meeting} {text}': ['i was thinking [maybe|perhaps] [of|about] {meeting} {text}'],
  'put {it} {text}': ['(never mind|nevermind|actually), put {it} {text}'],
  '{changeRequest}': [
    '(never mind|nevermind), {changeRequest}',
    '(can|could|shall) we {changeRequest}',
    '(i|we) (need to|have to|must|should|want to) {changeRequest}',
  ],
  '{create}': ["(just|quickly|let's|let me|i want to|i'd like to|i would like to) {create}"],
};
