/**
 * The client's texts in English. Other languages use the same keys. "{0}" is replaced with a value, "{0}...{/0}" with a
 * link.
 */
export const englishStrings = {
  chatTitle: 'Chat',
  connected: 'Connected',
  connecting: 'Connecting',
  closing: 'Closing',
  disconnected: 'Disconnected',
  connectionFailureMessage:
    'Sorry, the assistant is unavailable right now. If the issue persists, contact your help desk.',
  connectionRetryLabel: 'Try Again',
  retryMessage: 'Try again',
  previousChats: 'End of previous conversation',
  defaultGreetingMessage: 'Hey, Nice to meet you! Allow me a moment to get back to you.',
  defaultWaitMessage: "I'm still working on your request. Thank you for your patience!",
  defaultSorryMessage: "I'm sorry. I can't get you the right content. Please try again.",
  typingIndicator: 'Waiting for response',
  clear: 'Clear conversation',
  close: 'Close widget',
  endConversation: 'End Conversation',
  endConversationConfirmMessage: 'Are you sure you want to end the conversation?',
  endConversationDescription: 'This will also clear your conversation history.',
  yesText: 'Yes',
  noText: 'No',
  audioResponseOff: 'Turn audio response on',
  audioResponseOn: 'Turn audio response off',
  languageSelectDropdown: 'Select chat language',
  showOptions: 'Show Options',
  inputPlaceholder: 'Type a message',
  send: 'Send message',
  speak: 'Speak a message',
  recognitionTextPlaceholder: 'Speak your message',
  upload: 'Share popup',

  avatarAgent: 'Agent icon',
  avatarBot: 'Bot icon',
  avatarUser: 'User icon',
  skillMessage: 'Skill says',
  userMessage: 'I say',
  utteranceGeneric: 'Message from skill.',
  card: 'Card {0}',
  cardImagePlaceholder: 'Card image',
  cardNavNext: 'Next card',
  cardNavPrevious: 'Previous card',
  itemIterator: 'Item {0}',
  linkField: 'Click on the highlighted text to open Link for {0}',
  openMap: 'Open Map',
  ratingStar: 'Rate {0} star',
  download: 'Download',
  imageViewerOpen: 'Open image viewer',
  imageViewerClose: 'Close image viewer',
  webViewAccessibilityTitle: 'In-widget WebView to display links',
  webViewClose: 'Done',
  webViewErrorInfoDismiss: 'Dismiss',
  webViewErrorInfoText: 'Don’t see the page? {0}Click here{/0} to open it in a browser.',

  attachment_audio: 'Audio attachment',
  attachment_file: 'File attachment',
  attachment_image: 'Image attachment',
  attachment_video: 'Video attachment',
  attachmentAudioFallback: 'Your browser does not support embedded audio. However you can {0}download it{/0}.',
  attachmentVideoFallback: 'Your browser does not support embedded video. However you can {0}download it{/0}.',
  uploadFailed: 'Upload Failed.',
  uploadFileSizeLimitExceeded: 'File size should not be more than {0}MB.',
  uploadFileSizeZeroByte: "Files of size zero bytes can't be uploaded.",
  uploadUnsupportedFileType: 'Unsupported file type.',
  shareAudio: 'Share Audio',
  shareFile: 'Share File',
  shareLocation: 'Share Location',
  shareVisual: 'Share Image/Video',
  shareFailureMessage: 'Sorry, sharing is not available on this device.',
  requestLocation: 'Requesting location',
  requestLocationDeniedPermission:
    'To allow sharing your location, update your browser settings to enable access to your location. You can also type in the location instead.',
  requestLocationDeniedTimeout:
    'It is taking too long to get your location. Please try sharing it again, or else type it in.',
  requestLocationDeniedUnavailable:
    'Your current location is unavailable. Please try sharing it again, or else type it in.',

  errorSpeechInvalidUrl: "YELT URL for connection is not set. Please pass 'URI' parameter during SDK initialization.",
  errorSpeechMultipleConnection: "Another voice recognition is ongoing. Can't start a new one.",
  errorSpeechTooMuchTimeout: 'The voice message is too long to recognize and generate text.',
  errorSpeechUnavailable: 'To allow voice messaging, update your browser settings to enable access to your microphone.',
  errorSpeechUnsupportedLocale:
    "The locale set for voice recognition is not supported. Please use a valid locale in 'speechLocale' setting.",
  noSpeechTimeout: 'The voice could not be detected to perform recognition.',

  relTimeNow: 'Now',
  relTimeMoment: 'A few seconds ago',
  relTimeMin: '{0}min ago',
  relTimeHr: '{0}hr ago',
  relTimeDay: '{0}d ago',
  relTimeMon: '{0}mth ago',
  relTimeYr: '{0}yr ago',
  language_detect: 'Detect Language',
  language_ar: 'Arabic',
  language_de: 'German',
  language_en: 'English',
  language_es: 'Spanish',
  language_fr: 'French',
  language_hi: 'Hindi',
  language_it: 'Italian',
  language_nl: 'Dutch',
  language_pt: 'Portuguese',
} as const;

/**
 * Hosts use these keys in `i18n`, so after renaming one, their existing translations of it no
 * longer have an effect. A new entry above becomes a required key of `ChatStrings` at once. Hosts
 * needn't supply it: `mergeTexts` copies the English texts first and then the host's, so { fr: {
 * send: 'Envoyer' } } gives French for `send` and English for the other keys.
 */
export type TextKey = keyof typeof englishStrings;

/** Texts without a default that hosts can add: the subtitle of the header, and the title of the chat button. */
interface OptionalStrings {
  /**
   * Has no English text to fall back on, so code that reads it must handle undefined. Each locale
   * is merged separately: a subtitle given for `fr` alone is missing in `en`, although `en` exists
   * from the start. A host that wants it in several languages has to repeat it in each of their
   * entries in `i18n`.
   */
  readonly chatSubtitle?: string;
  /**
   * Isn't part of `TextKey`, so a parameter of that type rejects this name at compile time. Moving
   * it into `englishStrings` would make it required and need a default title. The host's entry for
   * `en` is laid over the English texts like that of another locale, so { en: { chatButtonTitle:
   * 'Ask us' } } adds the title and keeps the rest.
   */
  readonly chatButtonTitle?: string;
}

/** All texts of one language. */
export type ChatStrings = Readonly<Record<TextKey, string>> & OptionalStrings;
