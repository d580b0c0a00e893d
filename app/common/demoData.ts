// A separate module, so that the code that creates demo records is loaded only for a demonstration.
export { demoAnswers } from 'definition';
