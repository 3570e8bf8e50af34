// What the library's highlighter is to know before it colours the first line.
import './codeInMarkdown';
import './readableCodeThemes';
