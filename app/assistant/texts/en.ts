/** Texts of the assistant. Companies can replace each of them. */
export const en: Readonly<Record<string, string>> = {
  TBQ_HEADER: 'Assistant',
  TBQ_INIT_WAIT: 'Connecting…',
  TBQ_INIT_FAIL: 'Couldn’t reach the assistant. Trying again…',
  TBQ_ERROR_UNK: 'Something went wrong. Try again, or rephrase your request.',
  TBQ_ERROR_DEVICE_ACTION:
    '{ACTION, select, EMAIL {No email address found.} SMS {No mobile number found.} other {No phone number found.}}',
  TBQ_INPUT_HINT: 'Ask about your records',
  TBQ_WELCOME:
    '{PART, select, morning {Good morning} afternoon {Good afternoon} other {Good evening}}{NAME, select, none {} other {, {NAME}}}. Ask about your records, or say “help” for examples.',
  TBQ_SEND: 'Send',
  TBQ_SPEAK: 'Speak',
  TBQ_DEAF: 'The assistant can’t hear you. Allow microphone access, or type instead.',
  TBQ_CLEAR: 'Delete conversation',
  TBQ_WRITING: 'The assistant is typing',
  TBQ_LATE: 'This is taking longer than usual. The answer will appear here.',
  VK_1901_ERROR: 'You’re offline. You can use the assistant when you’re back online.',
  TBQ_SAVE_OFFLINE: 'This isn’t saved yet. Save it here, and it will sync when you’re back online.',
  VK_ERROR_ACCESS_DENIED: 'You don’t have permission to do this.',
  VK_ERROR_SEE_ADMIN: 'Ask your administrator for access.',
  VK_WARNING_DELETEFOREVER: 'Delete the whole conversation? You can’t undo this.',
  VK_ACTION_CANCEL: 'Keep',
  VK_ACTION_DELETEFOREVER: 'Delete',

  VK_APPT_NEXT:
    '{COUNT, plural, =0 {No upcoming appointments.} one {Here’s your next appointment.} other {Your next # appointments start at the same time.}}',
  VK_APPT_NEXT_CONFLICT:
    'These are your next {COUNT} appointments{OVERLAP, select, yes {, and some overlap} other {}}.',
  VK_APPT_AHEAD:
    '{COUNT, plural, =0 {No upcoming appointments.} one {You have one upcoming appointment.} other {You have # upcoming appointments.}}',
  VK_APPT_CURRENT:
    '{COUNT, plural, =0 {No appointment right now.} one {This appointment is happening now.} other {These # appointments are happening now.}}',
  VK_HOURS_BEFORE: '{DATE}, before {TIME}',
  VK_HOURS_FROM: '{DATE}, from {TIME}',
  VK_APPT_LIST_DATE: '{COUNT, plural, =0 {No appointments} one {One appointment} other {# appointments}} on {DATE}.',
  VK_APPT_LIST_RANGE:
    '{COUNT, plural, =0 {No appointments} one {One appointment} other {# appointments}} from {DATE_START} to {DATE_END}.',
  VK_APPT_LIST_UNTIL:
    '{COUNT, plural, =0 {No appointments} one {One appointment} other {# appointments}} from now until {DATE}.',
  VK_OPPTY_CLOSING_IN:
    '{COUNT, plural, =0 {No opportunities close} one {One opportunity closes} other {# opportunities close}} {PERIOD}.',
  VK_OPPTY_CLOSING_BETWEEN:
    '{COUNT, plural, =0 {No opportunities close} one {One opportunity closes} other {# opportunities close}} between {DATE_START} and {DATE_END}.',
  VK_OPPTY_CLOSING_BEFORE:
    '{COUNT, plural, =0 {No opportunities close} one {One opportunity closes} other {# opportunities close}} before {DATE}.',
  VK_OPPTY_CLOSING_AFTER:
    '{COUNT, plural, =0 {No opportunities close} one {One opportunity closes} other {# opportunities close}} after {DATE}.',
  VK_TASK_OPEN:
    '{COUNT, plural, =0 {You have no open tasks.} one {You have one open task.} other {You have # open tasks.}}',
  VK_TASK_DUE_BETWEEN:
    '{COUNT, plural, =0 {No tasks are} one {One task is} other {# tasks are}} due between {DATE_START} and {DATE_END}.',
  VK_TASK_OVERDUE:
    '{COUNT, plural, =0 {No tasks are overdue.} one {One task is overdue.} other {# tasks are overdue.}}',
  VK_TASK_DUE_BEFORE: '{COUNT, plural, =0 {No tasks are} one {One task is} other {# tasks are}} due before {DATE}.',
  VK_TASK_DATE: '{COUNT, plural, =0 {No tasks are} one {One task is} other {# tasks are}} due on {DATE}.',
  VK_TASK_DUE_AFTER: '{COUNT, plural, =0 {No tasks are} one {One task is} other {# tasks are}} due after {DATE}.',

  VK_TIP_ATTACH: 'You can attach a file to the {OBJ_TYPE}.',
  VK_TIP_APPOINTMENT: 'Say “follow up” to plan the next step after this appointment.',
  VK_TIP_ACCOUNT: 'Ask for “their contacts” or “their opportunities”.',
  VK_TIP_OPPORTUNITY: 'This opportunity closes soon. Say “create a task” to plan what’s left to do.',
  VK_TIP_HELP: 'Say “help” to see what you can ask.',

  VK_NOT_UNDERSTOOD:
    'The assistant doesn’t understand {WORDS}. {QUESTION, select, save {Say “yes” to save, “no” to discard, or a change such as “make it Friday”.} confirm {Say “yes” or “no”.} choice {Say a name from the list, or a number such as “the second one”.} name {Say a name, or “never mind”.} type {Answer the question, or say “never mind”.} nearby {The Nearby page shows customers around you.} other {Try “my open opportunities” or “what do I have tomorrow”, or say “help”.}}',
  VK_WHICH_TYPE: 'Which {NAME, select, none {one} other {“{NAME}”}} do you mean?',

  VK_HELP:
    'You can always say:\n“What do I have today?”\n“My open opportunities”\n“Create a task to send the quote on Friday”\n“Log a visit”\nTo contact someone, say “call” or “email” and their name.',
  VK_HELP_ACCOUNT: 'For {FIELD_VALUE}, you can say “their contacts”, “their phone number” or “add a note”.',
  VK_HELP_ACCOUNT_LIST: 'Say a number or name to open an account.',
  VK_HELP_APPOINTMENT:
    'For this {APPT_TYPE} on {APPT_START_DATE}{APPT_ACCOUNT, select, none {} other { with {APPT_ACCOUNT}}}, you can say “where is it” or “add a note”. When it’s over, say “follow up”.',
  VK_HELP_APPOINTMENT_LIST: 'Say a number to open an appointment, or a day such as “tomorrow” to see that day.',
  VK_HELP_CONTACT: 'For {OBJ_VALUE}, you can say “call them”, “email them” or “their opportunities”.',
  VK_HELP_CONTACT_LIST: 'Say a number or name to open a contact.',
  VK_HELP_LEAD:
    'For “{LEAD_NAME}”{LEAD_ACCOUNT, select, none {} other { at {LEAD_ACCOUNT}}}, you can say “edit it” or “add a note”.',
  VK_HELP_LEAD_LIST: 'Say a number or name to open a lead.',
  VK_HELP_OPPORTUNITY:
    'For “{OPTY_NAME}”{OPTY_ACCOUNT, select, none {} other { at {OPTY_ACCOUNT}}}, you can say “when does it close”, “what’s it worth” or “add a note”.',
  VK_HELP_OPPORTUNITY_LIST: 'Say a number or name to open an opportunity, or “closing this month” to see only those.',
  VK_HELP_SERVICE_REQUEST:
    'For “{SR_NAME}”{SR_ACCOUNT, select, none {} other { from {SR_ACCOUNT}}}, you can say “edit it” or “add a note”.',
  VK_HELP_SERVICE_REQUEST_LIST: 'Say a number to open a service request.',
  VK_HELP_TASK: 'For “{TASK_NAME}”, you can say “mark it as done” or “make it Friday”.',
  VK_HELP_TASK_LIST: 'Say a number to open a task, or “due tomorrow” to see tomorrow’s tasks.',
  VK_HELP_PIPELINE: 'This is your pipeline. Say a number or name to open an opportunity.',

  VK_RESULTS:
    '{COUNT, plural, =0 {No {OBJ_TYPE_PLURAL} found{PARENT, select, none {} other { for {PARENT}}}.} one {Here’s the {OBJ_TYPE}{PARENT, select, none {} other { for {PARENT}}}.} other {Here are # {OBJ_TYPE_PLURAL}{PARENT, select, none {} other { for {PARENT}}}.}}',
  VK_OPEN_RECORDS: 'open {OBJ_TYPE}',
  VK_NEXT_RECORD: '{IS_FIRST, select, yes {first} other {next}} {OBJ_TYPE}',
  VK_WHICH_RECORD: 'Which of these {COUNT}{TYPES, select, none {} other { {TYPES}}} do you mean?',
  VK_ALIKE: 'Number {NUMBER}: {VALUE}',
  VK_RESULTS_RELEVANT:
    '{COUNT, plural, =0 {None of your {OBJ_TYPE_PLURAL} match.} one {One of your {OBJ_TYPE_PLURAL} matches.} other {# of your {OBJ_TYPE_PLURAL} match.}}',
  VK_RESULTS_FILTERING:
    '{COUNT, plural, =0 {None match “{USER_QUERY}”.} one {One matches “{USER_QUERY}”.} other {# of them match “{USER_QUERY}”. Which one do you mean?}}',
  VK_FILTER_EMPTY: '“{USER_QUERY}” isn’t in the list. Say a number from the list, or try other words.',
  VK_SAVED_SEARCH_RESULTS:
    '{COUNT, plural, =0 {No {OBJ_TYPE_PLURAL} in “{NAME}”.} one {There’s one {OBJ_TYPE} in “{NAME}”.} other {There are # {OBJ_TYPE_PLURAL} in “{NAME}”.}}',
  VK_CONDITIONS: 'Filters: {CONDITIONS}.',
  VK_OMITTED: 'Filters left out: {CONDITIONS}.',
  VK_OWN_CURRENCIES: 'Amounts in different currencies weren’t converted.',
  VK_CONDITION_VALUE: '{FIELD_NAME} “{FIELD_VALUE}”',
  VK_CONDITION_NOT: '{FIELD_NAME} not “{FIELD_VALUE}”',
  VK_CONDITION_ANY: '{FIELD_NAME} not empty',
  VK_CONDITION_TO_COME: 'from now on',
  VK_CONDITION_PAST: 'until now',
  VK_CONDITION_DATE:
    '{OPERATOR, select, lt {before {FROM}} lte {on or before {FROM}} gt {after {FROM}} gte {on or after {FROM}} between {from {FROM} to {TO}} other {on {FROM}}}',
  VK_CONDITION_AMOUNT:
    '{OPERATOR, select, lt {under {FROM}} lte {up to {FROM}} gt {over {FROM}} gte {at least {FROM}} between {from {FROM} to {TO}} other {exactly {FROM}}}',
  VK_PAGE: '{COUNT, plural, one {Here’s {OBJ_TYPE} {FROM}} other {Here are {OBJ_TYPE_PLURAL} {FROM} to {TO}}}.',
  VK_APPT_FOLLOWUP_SUGGEST:
    '{COUNT, plural, =0 {There are no recent appointments to follow up on.} one {Do you want to follow up on this appointment?} other {Which of these # appointments do you want to follow up on?}}',
  VK_SAVED_SEARCH_HEADER:
    '{COUNT, plural, one {Did you mean this saved search?} other {Which of these # saved searches did you mean?}}',
  VK_ALL_SAVED_SEARCH_LIST: 'These are your saved searches for {OBJ_TYPE}.',
  VK_STANDALONE_SEARCH: 'Search for these words instead',
  VK_SHOW_MY_SAVED_SEARCHES: 'Show all my saved searches',

  VK_PROMPT: 'Which {OBJ_TYPE}? Say the name.',
  VK_PROMPT_RECORD: 'Which record? Say the name.',
  VK_PROMPT_ANOTHER_RECORD: 'Which {OBJ_TYPE} is it about?',
  VK_PROMPT_CREATE: 'What do you want to create? For example, say “a task”.',
  VK_EDIT_TARGET_PROMPT: 'Which {OBJ_TYPE} do you want to change?',
  VK_SUGGESTION_PROMPT: 'Which {OBJ_TYPE}? Choose one, or say the name.',
  VK_CREATE_SUGGEST_PARENT: 'Which {OBJ_TYPE} does it belong to? Choose one, or say the name.',
  VK_NEED_SALESOBJ_DETAILS:
    'What are you looking for? For example, say “my open opportunities” or “my next appointment”.',
  VK_CREATE_CHILD_CONTEXT_PROMPT: 'Is it for the {PARENT_TYPE} “{PARENT_NAME}”?',
  VK_ERROR_HELP_TOPICS: 'The assistant can’t delete records. Open the record and delete it there.',
  VK_CONVERT_IN_APP: 'The assistant can’t convert leads. Open the lead and convert it there.',
  VK_RESPONSE_YES: 'Yes',
  VK_RESPONSE_NO: 'No',

  VK_UNCLEAR_DAY: '“{DAY}” isn’t clear here. Say the date, such as “make it 8 February”.',
  VK_UNCLEAR_TIME: '“{DAY}” isn’t clear here. Say the date and time, such as “make it 8 February at 3”.',
  VK_WHICH_DAY: 'Which day?',
  VK_INVITED: 'They’re already included.',
  VK_NOT_INVITED: 'They aren’t included.',
  VK_NO_OTHERS: 'No other {OBJ_TYPE_PLURAL}.',
  VK_NEXT_REQUEST: 'For the rest, say “{USER_QUERY}”.',
  VK_EXISTS: 'This {OBJ_TYPE} already exists.',
  VK_CREATE_SUCCESS: 'The {OBJ_TYPE} was saved.',
  VK_CREATE_CHILD_SUCCESS: 'The {CHILD_OBJ_TYPE} was added to the {PARENT_TYPE}.',
  VK_CANCEL_CREATE: 'Nothing was saved.',
  VK_CREATE_CHILD_CANCELLED: 'Nothing was added.',
  VK_EDIT_SUCCESS: 'The {OBJ_TYPE} was updated.',
  VK_EDIT_CHILD_SUCCESS: 'The {CHILD_OBJ_TYPE} was updated.',
  VK_CANCEL_UPDATE: 'Nothing was changed.',
  VK_EDIT_CHILD_CANCELLED: 'The {CHILD_OBJ_TYPE} wasn’t changed.',

  VK_GET_FIELD: '{FIELD_NAME}: {FIELD_VALUE}',
  VK_GET_FIELD_WITH: '{FIELD_NAME} with {COMPANY}: {FIELD_VALUE}',
  VK_GET_FIELD_NO_VALUE: '“{FIELD_NAME}” is empty for this {OBJ_TYPE}.',
  VK_GET_FIELD_INVALID: 'That field doesn’t exist.',

  VK_APPT_FOLLOWUP_PROMPT: 'What kind of follow-up do you want for “{APPT_TITLE}”, the {APPT_TYPE} on {APPT_DATE}?',
  VK_APPT_FOLLOWUP_TYPE: 'Choose a follow-up for “{APPT_TITLE}”.',
  VK_APPT_FOLLOWUP_CALLREPORT: 'Call report',
  VK_APPT_FOLLOWUP_TASK: 'Task',
  VK_APPT_FOLLOWUP_APPT: 'Appointment',

  VK_CREATE_CONFIRM_PROMPT: 'This will be saved:',
  VK_CREATE_FOLLOWUP_CONFIRM: 'This {PRIOR_APPT_TYPE} will be saved as a follow-up to “{APPT_SUBJECT}”:',
  VK_CONFIRM_UNLINKED: 'Several records match “{NAME}”. To link one, say “for” and the name of the company.',
  VK_CONFIRM_SUGGESTED: 'Say “for {NAME}” to link it.',
  VK_CONFIRM_CONTINUE_PROMPT: 'Save it?',
  VK_ACTION_CREATE_CONFIRM_YES: 'Save',
  VK_ACTION_CREATE_CONFIRM_NO: 'Don’t save',
  VK_CREATE_CONFIRM_ABANDON_PROMPT: 'Discard this {OBJ_TYPE}?',
  VK_ACTION_CREATE_CANCEL_YES: 'Discard',
  VK_ACTION_CREATE_CANCEL_NO: 'Keep editing',

  VK_FIELD_INPUT: '{FIELD_NAME}?',
  VK_FIELD_INPUT_AGAIN:
    'That doesn’t work for “{FIELD_NAME}”. {TYPE, select, date {Try “Friday” or “8 January”.} number {Try a number, such as “50,000”.} other {Try something else.}}',
  VK_RECORD_NAMED: '{OBJ_TYPE}: {NAME}.',
  VK_FIELD_CONTINUE_IN_FORM: 'Continue in the form.',
  VK_ACTION_SKIP: 'Skip',
  VK_ACTION_OPEN_FORM: 'Open the form',
  VK_UPLOAD_ATTACHMENT: 'Add the file in the form.',
  VK_SEARCH_ALL_RESULTS: 'Only your own records were searched.',
  VK_ACTION_SEARCH_ALL: 'Search all',
  VK_SAVE_REFUSED: 'Couldn’t save the {OBJ_TYPE}. Try again?',
  VK_ACTION_SAVE_AGAIN: 'Try again',
  VK_CANCELLED: 'OK, nothing was saved.',
  VK_NOT_SAVED: 'It isn’t saved yet.',
  VK_WELCOME: 'You’re welcome.',
  VK_RESUMED: 'OK. The {OBJ_TYPE} isn’t saved yet.',
  VK_LEFT: 'OK, starting over. What do you need?',
  VK_NEXT_PAGE: 'Show more',
  VK_PREV_PAGE: 'Show previous',
  VK_NO_MORE: 'That’s the whole list.',
  VK_NOTHING_FOUND: 'Nothing found for “{USER_QUERY}”. Try other words.',
  VK_RETRY_PROMPT: 'No {OBJ_TYPE} found for “{USER_QUERY}”. Try other words.',
  VK_BRIEFING: 'Here’s your day.',
  VK_PIPELINE:
    '{COUNT, plural, =0 {No open opportunities} one {One open opportunity} other {# open opportunities}} in your pipeline{PERIOD, select, none {} other { ({PERIOD})}}.',
  VK_DEVICE_CALL: 'Calling {NAME}.',
  VK_DEVICE_EMAIL: 'Opening an email to {NAME}.',
  VK_DEVICE_REFUSED: '{NAME} doesn’t want to be contacted this way.',
  VK_DEVICE_SCAN: 'Take a photo of the card.',
  VK_DEVICE_SMS: 'Opening a message to {NAME}.',
  VK_TIP_STOPPED: 'OK, you won’t see that tip again.',
  VK_ERROR_UNREACHABLE: 'Couldn’t get an answer. Try again in a moment.',
  VK_ERROR_FUTURE_APPOINTMENT: 'That appointment hasn’t happened yet. You can create a follow-up afterward.',
  VK_ERROR_SELECTION: 'That isn’t one of the choices. Choose one, or ask something else.',
};
