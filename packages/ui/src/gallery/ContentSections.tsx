/*
 * Shows the components that carry content: rows, a very long list, rendered Markdown with tables,
 * and a questionnaire. Each export wraps its examples in a titled section and takes no props, so
 * it can be placed anywhere in the gallery. The examples are fixed data written here. The
 * questionnaire alone keeps state in this code, to show the answer after it is sent.
 */
import { Folder } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../button/Button';
import { Switch } from '../forms/Switch';
import { Item, ItemActions, ItemContent, ItemDescription, ItemGroup, ItemMedia, ItemTitle } from '../items/Item';
import { SettingsList, SettingsRow } from '../items/SettingsRow';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '../layout/Accordion';
import {
  Breadcrumb,
  BreadcrumbItem,
  BreadcrumbLink,
  BreadcrumbList,
  BreadcrumbPage,
  BreadcrumbSeparator,
} from '../layout/Breadcrumb';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../layout/Table';
import { VirtualList } from '../lists/VirtualList';
import { MarkdownView } from '../markdown/MarkdownView';
import {
  StyledQuestionnaire,
  StyledQuestionnaireChoice,
  StyledQuestionnaireChoices,
  StyledQuestionnaireError,
  StyledQuestionnaireInput,
  StyledQuestionnaireItem,
  StyledQuestionnaireSubmit,
  StyledQuestionnaireTitle,
} from '../questionnaire/StyledQuestionnaire';
import { Section } from './Sheet';

/**
 * The switch has just a default, so it keeps its own state and can be tried without a handler. The
 * second half draws the same item once for each variant, so that any difference seen comes from
 * the variant. The "as const" keeps the names as literal types, which a variant prop needs.
 */
export const Rows = () => (
  <Section title="Rows">
    <SettingsList>
      <SettingsRow.Row>
        <SettingsRow.Content>
          <SettingsRow.Title>Sidebar vibrancy</SettingsRow.Title>
          <SettingsRow.Description>Show a translucent sidebar background.</SettingsRow.Description>
        </SettingsRow.Content>
        <SettingsRow.Actions>
          <Switch aria-label="Sidebar vibrancy" defaultChecked />
        </SettingsRow.Actions>
      </SettingsRow.Row>
      <SettingsRow.Row>
        <SettingsRow.Content>
          <SettingsRow.Title>Version 0.1.0</SettingsRow.Title>
          <SettingsRow.Description>Updates are unavailable.</SettingsRow.Description>
        </SettingsRow.Content>
        <SettingsRow.Actions>
          <Button variant="outline" disabled>
            Check for updates
          </Button>
        </SettingsRow.Actions>
      </SettingsRow.Row>
    </SettingsList>
    <ItemGroup>
      {(['default', 'outline', 'muted'] as const).map((variant) => (
        <Item key={variant} role="listitem" variant={variant}>
          <ItemMedia variant="icon">
            <Folder />
          </ItemMedia>
          <ItemContent>
            <ItemTitle>atlas-api</ItemTitle>
            <ItemDescription>~/code/atlas-api</ItemDescription>
          </ItemContent>
          <ItemActions>
            <Button variant="ghost" size="sm">
              Open
            </Button>
          </ItemActions>
        </Item>
      ))}
    </ItemGroup>
  </Section>
);

/**
 * The estimate and the row class state the same height twice: 7.5 steps of 0.25rem are 30 pixels
 * at a root size of 16. Change them together, or the estimated scroll height drifts from the real
 * one. The index starts at 0, so the last row, 99,999, reads "Commit 100,000". The fixed locale
 * keeps that comma on every machine, and the tab index lets the keyboard reach the list.
 */
export const LongList = () => (
  <Section title="A list of 100,000 rows">
    <VirtualList
      aria-label="Commits"
      tabIndex={0}
      count={100_000}
      estimateSize={() => 30}
      className="h-60 rounded-lg border"
      renderRow={(index) => (
        <div className="flex h-7.5 items-center px-3 tabular-nums">Commit {(index + 1).toLocaleString('en')}</div>
      )}
    />
  </Section>
);

/**
 * One sample of each kind of Markdown: bold, link, ordered list, inline code, quote, fenced code
 * and a table with a right-aligned column. The lines start at the left edge because indentation
 * has a meaning in Markdown, and the backticks are escaped because they would end the template
 * string.
 */
const text = `The schema now compiles **on first use** and stays. This [test](https://example.com) proves it:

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
`;

/**
 * The rendered Markdown comes first and the separate components after it, so that its table can be
 * compared with the Table component. The breadcrumb link points to a fragment, so following it
 * does not leave the page.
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
          <TableHead>Package</TableHead>
          <TableHead>Version</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        <TableRow>
          <TableCell>numpy</TableCell>
          <TableCell>1.26.4</TableCell>
        </TableRow>
      </TableBody>
    </Table>
    <Accordion>
      <AccordionItem value="why">
        <AccordionTrigger>Why does the agent ask?</AccordionTrigger>
        <AccordionContent>It may only read until you allow more.</AccordionContent>
      </AccordionItem>
    </Accordion>
  </Section>
);

/**
 * Kept outside the component so that the array stays the same object from render to render. The
 * name has to match the name of the item and the key read from the form below.
 */
const question = [{ name: 'queue', required: true }];

/**
 * The answer goes from the form into state when it is sent, and the status line then repeats it.
 * What appears is the submitted value and not the label, so the second choice would read "own".
 */
export function Question() {
  // Undefined until a first answer is sent, and so long there is no status line.
  const [answer, setAnswer] = useState<string>();
  return (
    <Section title="Question">
      <StyledQuestionnaire
        items={question}
        onSubmit={(event) => {
          // Without this the browser would send the form itself and load the page again, which
          // loses the state.
          event.preventDefault();
          // The current target is the form that has the handler, while the target could be
          // something else inside it. It has to be read here, during the event.
          const chosen = new FormData(event.currentTarget).get('queue');
          // The lookup gives null when the form holds no such entry and could give a file by its
          // type. Neither replaces the earlier answer.
          if (typeof chosen === 'string') setAnswer(chosen);
        }}
      >
        <StyledQuestionnaireItem name="queue">
          <StyledQuestionnaireTitle>Which queue should the webhooks use?</StyledQuestionnaireTitle>
          <StyledQuestionnaireChoices>
            <StyledQuestionnaireChoice value="existing">The existing one</StyledQuestionnaireChoice>
            <StyledQuestionnaireChoice value="own">One of their own</StyledQuestionnaireChoice>
            <StyledQuestionnaireInput aria-label="Other" placeholder="Something else" />
          </StyledQuestionnaireChoices>
          <StyledQuestionnaireError />
        </StyledQuestionnaireItem>
        <StyledQuestionnaireSubmit />
      </StyledQuestionnaire>
      {answer && <p role="status">Answer: {answer}</p>}
    </Section>
  );
}
