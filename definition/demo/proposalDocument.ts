/**
 * Assembles a PDF as text, escaping backslashes and parentheses because they have a meaning inside
 * PDF strings, and notes where each object starts for the cross-reference table.
 */
const toPdfText = (line: string) => `(${line.replace(/[\\()]/g, '\\$&')}) Tj T*`;

/** Creates a PDF file with one page. The lines can only contain ASCII characters. */
export function makeDocument(lines: readonly string[]): string {
  const content = `BT /F1 14 Tf 20 TL 72 770 Td ${lines.map(toPdfText).join(' ')} ET`;
  const parts = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ];
  let text = '%PDF-1.4\n';
  // The offset must be read before the object is appended. String lengths serve as byte offsets
  // only because the text is ASCII.
  const offsets = parts.map((part, index) => {
    const offset = text.length;
    text += `${index + 1} 0 obj\n${part}\nendobj\n`;
    return `${String(offset).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${parts.length + 1}\n0000000000 65535 f \n${offsets.join('')}`;
  // `text` doesn't contain the table yet, so its length is where the table starts.
  return `${text}${table}trailer\n<< /Size ${parts.length + 1} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`;
}
