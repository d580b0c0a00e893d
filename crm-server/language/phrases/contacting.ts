import type { Phrases } from './phrases.ts';

/** Calls, texts and emails. */
export const contacting: Phrases = {
  'show it': ['(text|email|message|send|forward) {it} [on|over] to me'],
  'show me {thing}': ['(text|email|send) me (his|her|their|the|its) {thing}'],
  'Remind me {day} to remind {name} to {text}': ['remind {name} {day} to {text}'],
  'Remind me to {contactVerb} {someone} later': [
    '{contactVerb} {someone} (after|afterwards|later|later on|after that|in a bit|in a while)',
  ],
  'Remind me {moment} to call them': ["[i'll] try [him|her|them] again {moment}"],
  'email {someone} about {thing}': [
    '[send|write] [an] email to {someone}, [with] [the] subject {thing}',
    'send {someone} {thing} (by|via) (email|mail)',
    'send {thing} to {someone} (by|via) (email|mail)',
  ],
  'email {someone} saying …': [
    '(send|write|drop) {someone} an (email|mail) {sayingThat} …',
    '(send|write|drop) an (email|mail) to {someone} {sayingThat} …',
    'let {someone} know by (email|mail) [that] …',
    'write to {someone} (that|saying|to say) [that] …',
    '(email|mail) {someone}, {sayingThat} …',
  ],
  'email {someone} saying {sentence}': ['(email|mail) {someone} {sentence}'],
  'Text {someone} saying …': [
    '(send|write|drop|text) {someone} a [quick|short] (text|message|sms) [message] {sayingThat} …',
    '(send|write|drop) a [quick|short] (text|message|sms) [message] to {someone} {sayingThat} …',
    '(drop|send) {someone} a line, [saying|to say] …',
    'let {someone} know by (text|message) [that] …',
    '(text|message|whatsapp) {someone}, {sayingThat} …',
    '(tell|ask|text|message|remind) {someone} to …',
    'remind {someone} that …',
  ],
  'Text {someone} saying {sentence}': ['(text|message|whatsapp) {someone} {sentence}'],
  'Text {someone} saying does {exactDay} suit': ["[i can't make it], ask {someone} (for|about) {exactDay} [instead]"],
  'email {someone} saying thank you': [
    'thank {someone} by (email|mail)',
    '(email|mail) {someone} (thanks|a thank you)',
  ],
  'Text {someone} saying thank you': ['thank {someone} by (text|message)', 'text {someone} (thanks|a thank you)'],
  'Text {someone} that …': ['let {someone} know [that] …', 'tell {someone} that …'],
  'Text {someone} saying {clause}': ['tell {someone} {clause}'],
  'Text {someone} and ask if …': ['ask {someone} (if|whether) …'],
  'Text {someone} saying can you send me the {thing}': ['ask {someone} for the {thing}'],
  'Text {someone} about {thing}': ['(ask|remind) {someone} about {thing}'],
  'Text {someone}': ['(tell|message|whatsapp) {someone}', 'let {someone} know'],
  "Text {name} saying i'm {text} {exactDay}": [
    "(i'm|i'll be) {text} (for|with|to) {name} [{exactDay}], let (him|her|them) know",
  ],
  "Text {name} saying i'm {text}": ["(i'm|i'll be) {text}, (tell|let) {name} [know]"],
  "Text {name} saying i'm running {length} late": ["(i'm|i'll be) [running] {length} late (for|with) {name}"],
  'Text {someone} that {said}': ['{said}, let {someone} know'],
  'Send {someone} a {channel}': ['(shoot|drop|ping) {someone} a [quick|short] {channel}'],
  'Call them': ['(try|ring|call|phone) [him|her|them|it] again'],
  'Call {owner} mobile': ['[no], (try|on|use) {owner} (mobile|cell) [number|phone]'],
  'Call them on the office number': [
    '(call|ring|phone) the {office} there',
    '[no], (try|on|use|call|ring|phone) {owner} ({office}|work) [number|phone] [instead]',
  ],
  'Call {customer} on the office number': [
    '(call|ring|phone) [the] {office} (of|at|in|for) {customer}',
    '(call|ring|phone) [the] {customer} {office}',
  ],
  'Call {someone}': [
    '(call|ring|phone) {someone} (back|instead)',
    'give {someone} a [quick] (ring|call|bell|shout|buzz|phone call) [back]',
    '(connect me with|connect me to|put me through to|put me on to|telephone|get hold of|try) {someone}',
  ],
};
