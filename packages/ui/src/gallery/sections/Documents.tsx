/*
 * Shows a rendered Markdown text, a breadcrumb and a table with a selected row. All of it is fixed
 * sample content; the table's checkboxes get starting values and are not linked to each other.
 */
import { Checkbox } from '../../forms/Checkbox';
import {
  Breadcrumb,
  BreadcrumbItem,
  BreadcrumbLink,
  BreadcrumbList,
  BreadcrumbPage,
  BreadcrumbSeparator,
} from '../../layout/Breadcrumb';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../layout/Table';
import { MarkdownView } from '../../markdown/MarkdownView';
import { Section } from '../Sheet';

/**
 * Backticks are escaped only for the template literal; the view receives plain ones. The blank
 * lines matter, as they separate the blocks. The footnote needs both its mark in the first
 * paragraph and its definition at the end, and `---:` aligns the line counts to the right.
 */
const text = `# What changed

The schema now compiles **on first use** and stays.[^1] This [test](https://example.com) proves it:

1. \`readSettings\` is called twice.
2. \`compile\` is called once.

> It never changes while the program runs.

\`\`\`ts
expect(compile).toHaveBeenCalledTimes(1);
\`\`\`

| File | Lines |
| --- | ---: |
| readSettings.ts | 14 |
| index.ts | 3 |

- [x] Measure it
- [ ] Tell the others

[^1]: Until the program ends.
`;

/**
 * The second row, `pandas`, is both marked as selected and checked. One of two rows is chosen,
 * which is why the checkbox in the header is indeterminate.
 */
export const Documents = () => (
  <Section title="Text and tables">
    <MarkdownView text={text} />
    <Breadcrumb>
      <BreadcrumbList>
        <BreadcrumbItem>
          <BreadcrumbLink href="#settings">Settings</BreadcrumbLink>
        </BreadcrumbItem>
        <BreadcrumbSeparator />
        <BreadcrumbItem>
          <BreadcrumbPage>Appearance</BreadcrumbPage>
        </BreadcrumbItem>
      </BreadcrumbList>
    </Breadcrumb>
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead className="w-8">
            <Checkbox aria-label="All packages" indeterminate />
          </TableHead>
          <TableHead>Package</TableHead>
          <TableHead>Version</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {[
          ['numpy', '1.26.4'],
          ['pandas', '2.2.2'],
        ].map(([name, version], index) => (
          <TableRow key={name} data-state={index === 1 ? 'selected' : undefined}>
            <TableCell>
              <Checkbox aria-label={name} defaultChecked={index === 1} />
            </TableCell>
            <TableCell>{name}</TableCell>
            <TableCell>{version}</TableCell>
          </TableRow>
        ))}
      </TableBody>
    </Table>
  </Section>
);
