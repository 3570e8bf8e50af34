/** An option such as `--all`, also within quotes. A long one may have to be broken. */
const OPTION = /(?<![^\s"'])(-[^\s"']{1,40})(?![^\s"'])/;

/** A command as it is read: the browser would break `--all` behind its hyphens, and that looks like two arguments. */
export const CommandText = ({ children }: { children: string }) =>
  children.split(OPTION).map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      <span key={index} className="whitespace-nowrap">
        {part}
      </span>
    ),
  );
