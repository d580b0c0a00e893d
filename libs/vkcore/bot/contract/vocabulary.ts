type ValueOf<Names> = Names[keyof Names];

/** The assistant's questions and messages, and the replies to its questions. */
export const BotUserActionType = {
  PICK_ONE: 'pick_one',
  PICK_ONE_IN_CONTEXT: 'pick_one_in_context',
  SELECTED_ROW: 'selected_row',
  CREATE: 'create',
  EDIT: 'edit',
  DID_YOU_MEAN: 'did_you_mean',
  SELECTED_DID_YOU_MEAN: 'did_you_mean_selection',
  SAVED_SEARCH: 'saved_search',
  PROMPT: 'prompt',
  PROMPT_RESPONSE: 'prompt_response',
  PROMPT_OBJECT: 'prompt_object',
  PROMPT_OBJECT_RESPONSE: 'prompt_object_response',
  PROMPT_REPEAT: 'prompt_repeat',
  PROMPT_REPEAT_RESPONSE: 'prompt_repeat_response',
  CREATE_FIELD_INPUT: 'create_field_input',
  CREATE_FIELD_INPUT_RESPONSE: 'create_field_input_response',
  CONFIRM_COMMIT_CREATE: 'confirm_commit',
  CONFIRM_COMMIT_CREATE_RESPONSE: 'confirm_commit_response',
  CONFIRM_CONTEXT: 'confirm_context',
  CONFIRM_CONTEXT_RESPONSE: 'confirm_context_response',
  CONFIRM_CANCEL: 'confirm_cancel',
  CONFIRM_CANCEL_RESPONSE: 'confirm_cancel_response',
  SKIP: 'skip',
  MESSAGE: 'message',
  UPLOAD_ATTACHMENT: 'upload_attachment',
  UPLOAD_ATTACHMENT_RESPONSE: 'upload_attachment_response',
  CONFIRM_COMMIT_CREATE_NO_RESPONSE: 'confirm_commit_create_no_response',
  CONFIRM_COMMIT_CREATE_NO_RESPONSE_HANDLING: 'confirm_commit_create_no_response_handling',
  CONFIRM_FOLLOWUP_TYPE: 'confirm_follow_up_type',
  CONFIRM_FOLLOWUP_TYPE_RESPONSE: 'confirm_follow_up_type_resp',
  DISPLAY_MESSAGE: 'display_message',
  SEARCH_ALL_RESULTS: 'search_all_results',
  SEARCH_ALL_RESULTS_RESPONSE: 'search_all_results_resp',
  REQUESTED_FIELD: 'requested_field',
  HELP_MESSAGE: 'help_message',
  START_NEW_SEARCH: 'start_new_search',
  START_NEW_SEARCH_RESPONSE: 'start_new_search_reponse',
} as const;
export type BotUserActionType = ValueOf<typeof BotUserActionType>;

/** How the records of an answer were found. */
export const BotResponseTypes = {
  SAVED_SEARCH: 'saved_search',
  KEYWORD_SEARCH: 'keyword_search',
  DYNAMIC_PARAMS: 'dynamic_params',
  NO_ACTION_MESSAGE: 'no_action_message',
  COMMIT_RESPONSE: 'commit_response',
  COMMIT_RESPONSE_NO_CHANGES: 'commit_response_no_changes',
  NEXT_PAGE: 'next_page',
  PREV_PAGE: 'prev_page',
  PREDEFINED_QUERY: 'predefined_query',
  ATTACHMENT_URL_COMMIT_RESPONSE: 'attachment_url_commit_response',
  ATTACHMENT_FILE_COMMIT_RESPONSE: 'attachment_file_commit_response',
} as const;
export type BotResponseTypes = ValueOf<typeof BotResponseTypes>;

/** How an answer was fetched, so that another page of it can be fetched. */
export const BotRestRequestType = {
  QUERY: 'query',
  SAVED_SEARCH: 'saved_search',
  SAVED_SEARCH_UUID: 'saved_search_uuid',
  RELATED: 'related_query',
  KEYWORD_SEARCH: 'keyword_search',
} as const;
export type BotRestRequestType = ValueOf<typeof BotRestRequestType>;

export const BotPostbackActionType = {
  EDIT: 'edit',
  CREATE: 'create',
  SUMMARY: 'summary',
  NEXT_PAGE: 'next_page',
  PREV_PAGE: 'prev_page',
  TASKS: 'Tasks',
  NEXT_APPOINTMENT: 'Next Appointment',
  PIPELINE: 'Pipeline',
} as const;
export type BotPostbackActionType = ValueOf<typeof BotPostbackActionType>;

/** Requests that the assistant answers with the queries of the home page. */
export const BotQueryTypes = { SALES_BRIEFING: 'SalesBriefing', PIPELINE: 'Pipeline', TASKS: 'Tasks' } as const;
export type BotQueryTypes = ValueOf<typeof BotQueryTypes>;

/** Entities that the assistant service recognizes in an utterance. */
export const BotEntity = {
  VK_STANDARD_OBJECT_ENTITY: 'VK_StandardObjects',
  VK_CUSTOM_OBJECT_ENTITY: 'VK_CustomObjects',
  VK_STANDARD_CHILD: 'VK_StandardChild',
  VK_CUSTOM_CHILD: 'VK_CustomChild',
  VK_STANDARD_FIELDS: 'VK_StandardFields',
  VK_CUSTOM_FIELDS: 'VK_CustomFields',
  VK_COMMUNICATION: 'VK_Communication',
  VK_EMAILFIELDS: 'VK_EmailFields',
  VK_FileExtensions: 'VK_FileExtensions',
  VK_OPERATORS: 'VK_Operators',
  VK_RECORD_NAME: 'VK_RecordName',
  VK_PRONOUNS: 'VK_Pronouns',
  VK_FOLLOWUP: 'VK_Followup',
  SAVED_SEARCH_ENTITY: 'VK_SavedSearch',
  REQUEST_TYPE_ENTITY: 'VK_RequestType',
  STANDALONE_QUERY_ENTITY: 'Q_StandaloneQuery',
  STOPWORDS_ENTITY: 'STOPWORDS',
  DATE_ENTITY: 'DATE',
  TIME_ENTITY: 'TIME',
  DURATION_ENTITY: 'DURATION',
  NUMBER_ENTITY: 'NUMBER',
  PERSON_ENTITY: 'PERSON',
  APPOINTMENT_NEXT_CURR_ENTITY: 'VK_AppointmentNextCurrent',
  OVERDUE_ENTITY: 'VK_Overdue',
  COMPLETED_ENTITY: 'VK_Completed',
  OPEN_ENTITY: 'VK_Open',
  /** Its value is "byOther" if it isn't the user who has canceled an appointment, as in "she can't make it". */
  CANCELED_ENTITY: 'VK_Canceled',
  VK_MINE: 'VK_Mine',
  /** A visit or meeting, and not a call. */
  VISIT_ENTITY: 'VK_Visit',
  /** Position in a list, such as "the second one". The last one is -1. */
  ORDINAL_ENTITY: 'VK_Ordinal',
  /** Text that the user dictates, such as the subject of a task. Names in it only link the record. */
  TEXT_ENTITY: 'VK_Text',
  /** Subject of an email. */
  MAIL_SUBJECT_ENTITY: 'VK_MailSubject',
  /** The new value in a change. Other entities in its range belong to it, and don't say which record changes. */
  NEW_VALUE_ENTITY: 'VK_NewValue',
  /** The new value of a field that the user clears, as in "remove the date". */
  NOTHING_ENTITY: 'VK_Nothing',
  YES_NO_ENTITY: 'Q_YesNo',
  CITY_ENTITY: 'VK_City',
  COUNTY_ENTITY: 'VK_County',
  /** A value from a field's list of values, such as the stage "Negotiation". */
  LIST_VALUE_ENTITY: 'VK_ListValue',
  /** How far a date moves, as in "push it back a week". */
  SHIFT_ENTITY: 'VK_Shift',
  /** Number of the next or last records, as in "my next three visits" */
  COUNT_ENTITY: 'VK_Count',
  PHONE_NUMBER_ENTITY: 'PHONE_NUMBER',
  EMAIL_ENTITY: 'EMAIL',
  /** Unlike the others, this is a value of the entity for standard objects. */
  PIPELINE_ENTITY: 'pipeline',
} as const;

export const BotLimits = {
  /** Maximum number of times that a question is repeated after invalid replies. */
  BOT_CONVERSATION_REPEAT_COUNT: 2,
  /** Maximum number of times that the user is asked for a file. */
  BOT_UPLOAD_ATTACHMENT_CONVERSATION_REPEAT_COUNT: 2,
  /** Minimum similarity between an utterance and the name of the saved search that it means. */
  SAVED_SEARCH_HIGH_THRESHOLD: 0.8,
  /** Maximum number of records in an answer. */
  BOT_YELT_FETCH_LIMIT: 10,
  /** Number of records that the app shows as cards. The next page begins after them. */
  SHOWN_RECORDS: 3,
  FETCH_HOME_PAGE_QUERY_LIMIT: 25,
  MAX_TIP_VIEWS: 3,
} as const;
