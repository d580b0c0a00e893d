/** Messages for dates, times and both, which differ in one word. Limits have the same format as the field. */
const moments = (what: string) => ({
  hint: {
    min: 'Enter {min} or later.',
    max: 'Enter {max} or earlier.',
    inRange: `Enter a ${what} between {min} and {max}.`,
  },
  messageSummary: { rangeUnderflow: 'Too early', rangeOverflow: 'Too late' },
  messageDetail: { rangeUnderflow: 'Enter {min} or later.', rangeOverflow: 'Enter {max} or earlier.' },
});

/**
 * Hints describe the limits in advance, while summaries and details describe a value that breaks
 * them. The names in braces are placeholders and must stay as they are in a translation. `exact`
 * uses only {min}, so it suits limits that are equal: a minimum and maximum of 5 give “Enter 5
 * characters.” The three kinds of moments have no `exact` hint. `moments('time')` turns `inRange`
 * into “Enter a time between {min} and {max}.”
 */
export const strings = {
  required: { summary: 'Required', detail: 'Enter a value.' },
  regExp: { summary: 'Wrong format', detail: 'Enter a value in the expected format.' },
  length: {
    hint: {
      min: 'Enter {min} or more characters.',
      max: 'Enter {max} or fewer characters.',
      inRange: 'Enter between {min} and {max} characters.',
      exact: 'Enter {min} characters.',
    },
    messageSummary: { tooShort: 'Too short', tooLong: 'Too long' },
    messageDetail: { tooShort: 'Enter {min} or more characters.', tooLong: 'Enter {max} or fewer characters.' },
  },
  range: {
    number: {
      hint: {
        min: 'Enter {min} or more.',
        max: 'Enter {max} or less.',
        inRange: 'Enter a number between {min} and {max}.',
        exact: 'Enter {min}.',
      },
      messageSummary: { rangeUnderflow: 'Too low', rangeOverflow: 'Too high' },
      messageDetail: { rangeUnderflow: 'Enter {min} or more.', rangeOverflow: 'Enter {max} or less.' },
    },
    date: moments('date'),
    time: moments('time'),
    datetime: moments('date and time'),
  },
  restriction: {
    date: { messageSummary: 'Not available', messageDetail: '{value} isn’t available. Choose another day.' },
  },
};
