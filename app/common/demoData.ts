// A module of its own, so that only a demonstration loads what makes its records.
export { demoAnswers } from 'definition';
