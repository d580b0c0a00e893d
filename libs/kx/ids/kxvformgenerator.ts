export { type FormControl, type FormGeneratorProps, VFormGenerator } from '../controls/formGenerator/formGenerator.tsx';
