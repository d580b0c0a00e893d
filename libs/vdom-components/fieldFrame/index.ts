/** Layout of a field's box: its text, its label and the content beside them. It consists only of the style sheet. */
import './fieldFrame.css';
