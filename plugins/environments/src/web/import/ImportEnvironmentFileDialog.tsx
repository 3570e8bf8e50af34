/*
 * Lets a person choose a YAML environment file, review it and create an environment from it. The
 * hook useEnvironmentFile owns the file, the error and the reading, and reports a name found in
 * the file back to the dialog, which owns the name field. Reading yields the content for the
 * preview and a handle to a staged copy; submitting sends that handle, not the path. Since a
 * handle serves one attempt, a failed creation reads the file again before the next one.
 */
import { messageOf } from '@vorn/kernel';
import { useKernel } from '@vorn/kernel/react';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  type DialogFrame,
  DialogHeader,
  dialogRoot,
  DialogTitle,
  EmptyState,
  Field,
  FieldDescription,
  FieldError,
  FieldLabel,
  Input,
  mergeClasses,
  Spinner,
  TipButton,
  VirtualList,
} from '@vorn/ui';
import { FileText, X } from 'lucide-react';
import { type DragEvent, useId, useRef, useState } from 'react';
import { isYamlFile } from '../../contracts';
import { useCondaMethods, useCondaMutation } from '../data/conda';
import { prefixLeaf, validateEnvironmentName } from '../data/environmentNames';
import { createFromFileToastTexts } from '../errors/jobToastTexts';
import { readCondaError } from '../errors/readCondaError';
import { DependencyPreviewError } from '../preview/DependencyPreviewError';
import { useDialogJob } from '../useDialogJob';
import { nameInFile } from '../../shared/nameInFile';
import { previewParts } from './environmentFile';

interface ChosenFile {
  /**
   * Where to read from, also when reading again. The name below is only for display.
   */
  path: string;
  name: string;
  /** What the person reviews, and the copy of it from which the environment is made. Absent until it is read. */
  read?: { content: string; stagedHandle: string };
}

interface EnvironmentName {
  text: string;
  /** It leaves with its file. One that somebody wrote stays. */
  isFromFile: boolean;
}

/**
 * Shared as the starting value and as the value to go back to when a file and its name leave.
 */
const NO_NAME: EnvironmentName = { text: '', isFromFile: false };

/** The file that is chosen. Only the latest reading counts. */
function useEnvironmentFile(onName: (name: EnvironmentName) => void) {
  // The setters and the counter work as one: a reading may change the state only while its number
  // is still the latest.
  const conda = useCondaMethods();
  const [file, setFile] = useState<ChosenFile>();
  const [error, setError] = useState<string>();
  const latest = useRef(0);

  async function choose(path: string, name = prefixLeaf(path)): Promise<void> {
    // Undefined also stands for a reading that was overtaken, so an old file cannot put its name
    // into the field.
    const read = await readFile(path, name);
    const ownName = read ? nameInFile(read.content) : '';
    // Done here and not in readFile, so that readAgain, which calls readFile directly, leaves the
    // name in the field alone when it succeeds.
    if (ownName !== '') onName({ text: ownName, isFromFile: true });
  }

  /** Undefined when it cannot be read, or when something else was chosen meanwhile. */
  async function readFile(path: string, name: string): Promise<ChosenFile['read']> {
    // Choosing file A takes number 1 and then file B number 2. When A's content arrives, 1 is no
    // longer the latest and it is dropped, however late it comes.
    const reading = ++latest.current;
    // Shown at once without its content: the name appears while reading goes on, and Import stays
    // disabled until read is there.
    setFile({ path, name });
    setError(undefined);
    try {
      const read = await conda.readEnvironmentFile({ filePath: path });
      if (reading !== latest.current) return undefined;
      setFile({ path, name, read });
      return read;
    } catch {
      // A failure that was overtaken must not remove the newer file or put an error beside it.
      if (reading !== latest.current) return undefined;
      setFile(undefined);
      onName(NO_NAME);
      setError('Could not read the selected file. Select it again.');
      return undefined;
    }
  }
  return {
    file,
    error,
    setError,
    choose,
    // Keeps the path and the displayed name but fetches a new handle. Does nothing when no file is
    // chosen.
    readAgain: () => file && readFile(file.path, file.name),
    clear(): void {
      // Raising the number without a new reading makes one under way stale, so a removed file does
      // not come back when its content arrives.
      latest.current++;
      setFile(undefined);
    },
    async browse(): Promise<void> {
      setError(undefined);
      try {
        const { filePath } = await conda.pickEnvironmentFile({});
        // Null means that the picker was closed without a choice; whatever was chosen before
        // stays.
        if (filePath !== null) await choose(filePath);
      } catch (failure) {
        setError(messageOf(failure, 'Could not open file picker.'));
      }
    },
  };
}

export function ImportEnvironmentFileDialog({ frame }: { frame: DialogFrame }) {
  const id = useId();
  const kernel = useKernel();
  const [nameField, setName] = useState(NO_NAME);
  const [isDragging, setDragging] = useState(false);
  const { file, error, setError, choose, readAgain, clear, browse } = useEnvironmentFile(setName);
  // Its pending state locks the buttons and its error feeds the panel with the retry, while the
  // hook's own error is for choosing and validating.
  const create = useCondaMutation('createEnvironmentFromFile', ['listEnvironments']);
  // The dialog and its closing buttons use job's frame and close instead of the plain frame,
  // because a creation may go on in the background after the dialog is gone.
  const job = useDialogJob(frame);

  function drop(event: DragEvent): void {
    // Without this the browser would handle the dropped file itself, for example by opening it.
    event.preventDefault();
    setDragging(false);
    // Of several files only the first is taken. A drop without files, such as dragged text, leaves
    // this undefined and gets the same error as a wrong file type.
    const [dropped] = event.dataTransfer.files;
    if (!dropped || !isYamlFile(dropped.name)) {
      setError('Only .yml and .yaml files are accepted.');
      return;
    }
    // A dropped File does not tell its location, and the backend reads by path, so the kernel has
    // to resolve it.
    const path = kernel.pathForFile(dropped);
    if (path) void choose(path, dropped.name);
    else setError('Could not resolve file path. Import from file requires the desktop app.');
  }

  function removeFile(): void {
    clear();
    // Takes away the error of the last attempt, which belonged to the removed file.
    create.reset();
    // The flag turns false with the first keystroke in the field, so a name that was edited by
    // hand outlives the file.
    if (nameField.isFromFile) setName(NO_NAME);
  }

  function submit(): void {
    // The disabled button is not enough as a guard, since the retry in the error panel calls
    // submit directly, possibly while the file is being read again.
    if (!file?.read) {
      setError('An environment file is required.');
      return;
    }
    const name = nameField.text.trim();
    // A blank field is valid and means that the name declared in the file is to be used. It is
    // then left out of the request and not sent as an empty string.
    const problem = name === '' ? undefined : validateEnvironmentName(name);
    // Also clears the message of an earlier attempt when the name is now valid.
    setError(problem);
    if (problem !== undefined) return;
    const change = create.mutateAsync({ stagedHandle: file.read.stagedHandle, ...(name !== '' && { name }) });
    // The copy is used up, so what is tried next needs a new one. The name stays as it was written.
    change.catch(readAgain);
    // Gets the original promise and not the one from catch, so the failure still reaches it. With
    // a blank field the texts name the file.
    void job.run(change, createFromFileToastTexts(name || file.name), frame.onClose);
  }

  return (
    <Dialog {...dialogRoot(job.frame)}>
      <DialogContent data-qa-id="environments-import-dialog" className="sm:max-w-lg">
        <form
          onSubmit={(event) => {
            // Keeps the browser from sending the form and reloading the page.
            event.preventDefault();
            submit();
          }}
          className="grid gap-4"
        >
          <DialogHeader>
            <DialogTitle>Import from file</DialogTitle>
            <DialogDescription>Create an environment from a YAML environment file (.yml or .yaml).</DialogDescription>
          </DialogHeader>
          {file ? (
            <div
              title={file.path}
              data-qa-id="environments-import-file-display"
              className="flex items-center gap-2 rounded-md border px-3 py-2"
            >
              <FileText className="shrink-0 text-muted-foreground" />
              <span className="mr-auto truncate">{file.name}</span>
              <TipButton aria-label="Remove file" disabled={create.isPending} onClick={removeFile}>
                <X />
              </TipButton>
            </div>
          ) : (
            <EmptyState
              data-qa-id="environments-import-dropzone"
              onDragOver={(event) => {
                // An element accepts a drop only if its dragover is cancelled; otherwise onDrop
                // would not run.
                event.preventDefault();
                setDragging(true);
              }}
              onDragLeave={() => setDragging(false)}
              onDrop={drop}
              className={mergeClasses('border', isDragging && 'border-ring bg-state-hover')}
              title="Drop an environment file here"
              description="Accepts .yml and .yaml files."
            >
              <Button variant="outline" size="sm" onClick={() => void browse()} data-qa-id="environments-import-browse">
                Browse
              </Button>
            </EmptyState>
          )}
          <Field>
            <FieldLabel htmlFor={id}>Name override</FieldLabel>
            <Input
              id={id}
              value={nameField.text}
              placeholder="From file"
              onChange={({ target }) => setName({ text: target.value, isFromFile: false })}
              data-qa-id="environments-import-name"
            />
            <FieldDescription>Optional. Replaces the environment name declared in the file.</FieldDescription>
          </Field>
          {file?.read && <EnvironmentFilePreview content={file.read.content} />}
          {create.error && (
            <DependencyPreviewError
              error={readCondaError(create.error, 'Could not create the environment from the file.')}
              onRetry={submit}
              qaId="environments-import-error"
            />
          )}
          {error !== undefined && <FieldError>{error}</FieldError>}
          <DialogFooter>
            {create.isPending && (
              <Button variant="ghost" onClick={job.close} data-qa-id="environments-import-background">
                Run in background
              </Button>
            )}
            <Button variant="outline" disabled={create.isPending} onClick={job.close}>
              Cancel
            </Button>
            <Button type="submit" disabled={create.isPending || !file?.read} data-qa-id="environments-import-submit">
              {create.isPending && <Spinner data-icon="inline-start" />}
              {create.isPending ? 'Importing…' : 'Import'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The keys are the looks that previewParts hands out, so a new look there needs a class here.
 */
const looks = {
  plain: '',
  comment: 'text-muted-foreground italic',
  key: 'font-medium',
  mark: 'text-muted-foreground',
};

/** Whoever copies from a file of ordinary length finds all its lines there. */
const LINES_AROUND_VIEW = 100;

/**
 * Draws the rows near the visible part plus a margin of 100 lines. A blank line has no parts, and
 * its row keeps the height of a line through its minimum height.
 */
function EnvironmentFilePreview({ content }: { content: string }) {
  // Takes Windows line ends too, so that no carriage return sticks to the end of a row.
  const lines = content.split(/\r?\n/);
  return (
    <VirtualList
      data-qa-id="environments-import-file-preview"
      className="on-tint max-h-56 overflow-auto rounded-md bg-state-hover px-3 py-2 font-mono text-xs whitespace-pre"
      count={lines.length}
      estimateSize={() => 16}
      overscan={LINES_AROUND_VIEW}
      renderRow={(number) => (
        <div className="min-h-[1lh]">
          {previewParts(lines[number]!).map(({ text, look }, index) => (
            // oxlint-disable-next-line react/no-array-index-key -- The parts of a line never move.
            <span key={index} className={looks[look]}>
              {text}
            </span>
          ))}
        </div>
      )}
    />
  );
}
