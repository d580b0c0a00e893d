/** Lays out the box of a field: its text, its label, and what stands beside them. All that it does is in the sheet. */
import './fieldFrame.css';
