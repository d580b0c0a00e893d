import type { Phrases } from './phrases.ts';

/** Reports of calls, visits and emails. */
export const reports: Phrases = {
  '{text}, log a {reportType} report': [
    '{text}, log a {reportType} [report]',
    '{text}, {addIt} as a {reportType} [report]',
  ],
  '{text}, log a call {nextRequest}': ['{text}, {logIt} {nextRequest}'],
  '{email}, log an email report': ['{email}, {logIt}', '(log|record|note) that {email}'],
  '{name} {showed} {text}, log a visit report': ['log that {name} {showed} {text}'],
  '{name} {rang} {text}, log a call': ['log that {name} {rang} {text}'],

  '{spokenTo} {text}, {learned}, log a call': ['[log that] {spokenTo} {text}, {learned}, [{logIt}]'],
  '{spokenTo} {text}, log a call': ['[log that] {spokenTo} {text}, [{logIt}]'],
  '{incomingCall}, {text}, log a call': ['{incomingCall}: {text}, [{logIt}]'],
  '{incomingCall} {about}, log a call': ['{incomingCall} {about}'],
  '{incomingCall}, {learned}, log a call': ['{incomingCall} {learned}, [{logIt}]'],
  '{incomingCall}, log a call': ['{incomingCall}, [{logIt}]'],
  // The meal would otherwise be a new appointment.
  'I met {name} {text}, log a visit report': ['[i|we] [just] took {name} [out] (for|to) [a] {meal} {text}'],
  'I met {text}, {learned}, log a visit report': ['{hadMeeting} {text}, {learned}, [{logIt}]'],
  'I met {text}, log a visit report': ['{hadMeeting} {text}, [{logIt}]'],
  '{visited}, {learned}, log a visit report': ['{visited}, log a visit, {learned}'],
  '{seen} {customer} {pastTime}, {name} {statement}, log a visit report': [
    '[log that] {seen} {customer} {pastTime} {name} {statement}, [{logIt}]',
  ],
  '{seen} {text}, {learned}, log a visit report': ['[log that] {seen} {text}, [log that] {learned}, [{logIt}]'],
  '{seen} {text}, log a visit report': ['[log that] {seen} {text}, [{logIt}]'],
  'Log a visit report for {customer}, {gathering} {statement}': [
    '{gathering} (with|at|in) {customer} {statement}, {logIt}',
  ],
  'Log a visit report for {customer}, {gathering} {went} {text}': [
    '{gathering} (with|at|in) {customer} {went}, [{text}]',
  ],
  '{said}, log a call': ['{said}, {logIt}'],

  'Log a call with them, {text}': ['log {call}: {text}'],
  'Log a call with them, {sentence}': ['log {call} {sentence}'],
  'Log a call with them, {learned}': ['log {call} {learned}'],
  'Log a call with them,': ['log {call}'],
  'Log a {reportType} report for {customer}, {text}': [
    '[{log}] [a] {reportType} report {prepositions} {customer}: {text}',
  ],
  'Log a {reportType} report for {customer}, {learned}': [
    '[{log}] [a] {reportType} report {prepositions} {customer} {learned}',
  ],
  'Log a {reportType} report for {text}': ['[{log}] [a] {reportType} report {text}'],
  'Log a {reportType} report for {customer} {pastDay}': [
    "log [my|the] {pastDay}'s {reportType} (with|to|from|at) {customer}",
  ],
  'Log a visit report for {customer} {pastTime}, {name} {statement}': [
    '{log} {determiner} (visit|meeting) [report] (to|at|in|for) {customer} {pastTime} {name} {statement}',
  ],
  'Log a visit report for {text}': ['{log} {determiner} (visit|meeting) [report] (to|at|in|for) {text}'],
  'Log a visit report with {text}': ['{log} {determiner} (visit|meeting) [report] (with|from) {text}'],
  'Log a visit report with {name} {text}': ['{log} {determiner} visit {name} {text}'],
  'Log a visit report': ['{log} {determiner} (visit|meeting)'],
  'Log a call with {whom}, {text}': ['{log} {determiner} [quick|short|phone] call [with|to|from|for] {whom}: {text}'],
  'Log a call with {whom}, {learned}': [
    '{log} {determiner} [quick|short|phone] call [with|to|from|for] {whom} {learned}',
  ],
  'Log a call with {name} {text}': ['{log} {determiner} [quick|short|phone] call {name} {text}'],
  'Log a call {text}': ['{log} {determiner} [quick|short|phone] call {text}'],
  'Log an email report for {whom}, {learned}': [
    '[{log}|got|i got|i had] [{determiner}] email (from|to|with) {whom}, {learned}',
  ],
  'Log an email report for {text}': ['[{log}|got|i got|i had] [{determiner}] email (from|to|with) {text}'],
};
