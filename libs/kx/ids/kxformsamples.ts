export { showForms } from '../controls/formGenerator/samples.tsx';
