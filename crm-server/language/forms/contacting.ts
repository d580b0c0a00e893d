/*
 * Recognizes requests to call, text or email somebody and sorts them under "Call", "Send SMS" or
 * "Send Email". A sentence goes through the patterns of these forms, which name the channel by its
 * verb or by words such as "by email", and leave the recipient to {whom} and the content to slots
 * such as {about}. The phrases here build on slots like {him}, {colleagueOf} and {whereabouts}, so
 * they work only together with the common phrases that define these. Sentences that give the time
 * of a visit stand apart in a small group, since a reminder task couldn't hold that time. The
 * values are constants, without state between sentences.
 */
import { phraseSlots } from '../notation.ts';
import type { Forms } from './form.ts';

/**
 * {whom} accepts a name, a number, an address, a pronoun or an item of the last list, and each
 * alternative fills different slots, so a reader of the result can't count on `customer` being
 * there. "Her colleague Marta" shows how alternatives keep apart: {her} finds the relative
 * "colleague" after "her" and gives no reading, while {colleagueOf} takes "her" as `his`,
 * "colleague" as the type contacts and "Marta" as `customer`. A change to {whom} reaches the call,
 * text and email forms at once. {aboutIt} fills no slot, so "email him about it" passes on no
 * subject.
 */
export const contactPhrases = phraseSlots({
  whom: "the ({customer=kindOfCompany}|{customer=company}) [place|people|company|crowd] [(in|from|over in) ({town}|{town=county})]|<type=contacts: {customer=person}> <pronoun=there: there>|{phoneNumber}|{email}|{customer} [{whereabouts}]|{colleagueOf}|{namesake}|{him}|<pronoun=him: the (contact|person|customer|client)>|my <next: next> <type=appointments: customer|client|appointment|meeting|visit>|(the|my) <type=appointments: {period=startTime}>|the <type=contacts: [main] contact|person|customer> (of|for|on|at|from) ({one}|{it})|{it} [{type}]|<pronoun=it: this|that> {oneOfType}|{one}|{namedOne}|(the|my) {oneOfType}|[my|the] <type=contacts: contact|contacts|person|guy|man|woman|lady|{contactsValue}> (at|in|of|from|for) {parent=company}|({parent=company} 's|the {parent=company}) ({customer=mainContact}|<type=contacts: {jobTitle}|contact>)|the <type=contacts: {jobTitle}> [there]|{customer=mainContact} [there|(at|in|of|from|for) {parent=company}]",
  /** "About it" says nothing to write. */
  aboutEmail: '{aboutIt}|(about|regarding|re [:]) {mailSubject=comment}|{about}',
  aboutIt: '(about|regarding) (it|this|that)',
  /** Text of the last message */
  same: '<text: the same [thing|message|text|email]>',
  about: '{aboutIt}|{aboutWords} {message}|{messageStatement}',
  aboutWords:
    '(that says|that|saying|about|to say|[and] (tell|ask) (him|her|them) to|[and] (say|(tell|ask) (him|her|them)|let (him|her|them) know) [that]|regarding|re [:]|:)',
});

/** "Text her Friday at two" says when the visit is. On Friday at two, nobody could remind the user, since tasks have no time. */
export const timeForms: Forms = {
  'Send SMS': ['(text|sms|message|tell) {whom} {timeMessage}'],
  'Send Email': ['(email|e-mail|mail) {whom} {timeMessage}'],
};

/**
 * The same opening can lead to different channels: "let Helen know" is a text, but "let Helen know
 * by email" fits "Send Email". "Contact Helen" needs "by text" or "by email" to fit either of
 * them. Where a message follows the recipient without a word like "that" between them, nothing
 * marks the end of the name. So {messageAfterName} follows only a pronoun, a phone number or a
 * {customer=wholeName}, and a plain {customer=person} needs {clearMessage}. Keep this pairing when
 * adding patterns. Some patterns, such as "call" and "text", have no recipient at all, so the
 * slots of a matched form can be empty.
 */
export const contactForms: Forms = {
  Call: [
    // After a new customer, these can also be details.
    '<field=PhoneNumber: phone> <new: {phoneNumber}>',
    '(call|phone|ring|dial|speak (to|with)|talk (to|with)) [back|to|{also}] {whom} [back|up] [{aboutIt}|({aboutWords}|to) {callReason}]',
    '(call|phone|ring|dial) {him} (there|on it)',
    "(call|phone|ring|dial|try) ({whom} ('s|(on|at) (his|her|their|the))|{his}) {addressField}",
    'give {whom} a (call|ring|shout|bell|buzz)|try {him}',
    '(call|phone|ring|dial) {whom} <field=PhoneNumber: at work>',
    '(get|put) [me] ({whom} on the (phone|line)|through to {whom})',
    // Says that there's nobody with this name.
    '(call|phone|ring) {customer=unknownPerson}',
    '(call|phone|ring) {parent=company} and ask for {customer=person}',
    'call|ring|dial|redial',
    '(call|phone|ring|dial) [the] <field=PhoneNumber: office|reception|switchboard> [(at|of|in) {whom}]',
  ],
  'Send SMS': [
    '((text|sms|message) {whom} [and] [to] ask|ask {whom}) [(him|her|them)] {askedQuestion}',
    '(text|sms|message|tell|send) {whom} {same}',
    '(text|sms|message) ({him}|{customer}) instead [{comma}|that] {message}',
    '(text|sms|message|tell) {whom} {thanks}',
    '(text|sms|message) {whom} [back|too|as well|instead] [{about}]',
    '(thank|contact|answer) {whom} by (text|sms|message)|(tell|inform) {whom} [by (text|sms|message)]|let {whom} know [by (text|sms|message)]',
    'text',
    '(text|sms|message) {customer=unknownPerson}',
    '(text|sms|message) ({him}|{phoneNumber}|{customer=wholeName}) {messageAfterName}',
    '(text|sms|message) ({customer=person}|{colleagueOf}|{namesake}) {clearMessage}',
    '(text|sms|message) : {message}',
    '(text|sms|message|tell|ask) {whom} to {order}',
    '(text|sms|message|send) (this|the following) to {whom} : {message}',
    '(tell {whom}|let {whom} know) [by (text|sms|message)] [that] {messageStatement}',
    '{news} ((text|message|tell) {whom} [that]|let {whom} know [that])',
    '(send|write) (a text|an sms|a message|a text message) to {whom} [{about}]',
    '(send|drop|write|shoot) {whom} [a|an] (text|sms|message|text message) [{about}]',
  ],
  'Send Email': [
    '<field=EmailAddress: email|e-mail> <new: {email}>',
    '(email|e-mail|mail) {customer=unknownPerson}',
    '(email|e-mail|mail) {whom} {same}',
    '((tell|thank|contact|answer) {whom}|let {whom} know) by (email|e-mail|mail)',
    '(email [to]|e-mail|mail [to]|write [{also}] [to]) {whom} [back|too|as well] [{aboutEmail}]',
    '(email|e-mail|mail [to]|write to) ({him}|{customer=wholeName}) {messageAfterName}',
    '(email|e-mail|mail|write to) {customer=person} {clearMessage}',
    '(send|write|draft|create|make) (a|an) (email|e-mail|mail) (to|for) {whom} [{aboutEmail}]',
    '(send|write|drop|shoot) [to] {whom} [an|a] (email|e-mail|mail) [{aboutEmail}]',
    // The user attaches the file: "email him the quote"
    '(email|e-mail|mail|send) {whom} {mailSubject=document}|(email|e-mail|mail) {mailSubject=file} to {whom}',
  ],
};
