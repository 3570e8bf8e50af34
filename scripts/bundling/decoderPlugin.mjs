import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

const require = createRequire(import.meta.url);

// The decoders of the 3D library make functions out of text, which the policy of our pages refuses. Closures take the
// place of those texts.

/** How the transcoder's functions are called: each value is turned into its form over there, and the answer back. */
const CALL_INTO_DECODER = {
  text: 'newFunc(Function,args)(...closureArgs)',
  closure: `function (...given) {
    if (given.length !== argCount - 2) {
      throwBindingError(\`function \${humanName} called with \${given.length} arguments, expected \${argCount - 2}\`);
    }
    const destructors = needsDestructorStack ? [] : null;
    const wired = isClassMethodFunc ? [argTypes[1]['toWireType'](destructors, this)] : [];
    given.forEach((value, i) => wired.push(argTypes[i + 2]['toWireType'](destructors, value)));
    const result = cppInvokerFunc(cppTargetFunc, ...wired);
    if (needsDestructorStack) runDestructors(destructors);
    else {
      const types = argTypes.slice(isClassMethodFunc ? 1 : 2);
      types.forEach((type, i) => type.destructorFunction !== null && type.destructorFunction(wired[i]));
    }
    return returns ? argTypes[0]['fromWireType'](result) : undefined;
  }`,
};
/** And how it calls ours. */
const CALL_OUT_OF_DECODER = {
  text: 'newFunc(Function,params)(...args)',
  closure: `function (obj, func, destructorsRef, args) {
    let at = args;
    const values = types.map((type) => {
      const value = type['readValueFromPointer'](at);
      at += type['argPackAdvance'];
      return value;
    });
    const result = kind === 1 ? new func(...values) : kind === 0 ? func.call(obj, ...values) : func.call(...values);
    return retType.isVoid ? undefined : emval_returnValue(retType, destructorsRef, result);
  }`,
};

const DECODERS = {
  'virtual:basis-transcoder': {
    file: 'three/examples/jsm/libs/basis/basis_transcoder.js',
    name: 'BASIS',
    replacements: [CALL_INTO_DECODER, CALL_OUT_OF_DECODER],
  },
  'virtual:draco-decoder': { file: 'draco3d/draco_decoder_nodejs.js', name: 'DracoDecoderModule', replacements: [] },
};

/**
 * Makes modules of the decoders' scripts, as our pages can run them.
 * @returns {import('vite').Plugin}
 */
export function decoderPlugin() {
  return {
    name: 'decoders',
    resolveId: (id) => (Object.hasOwn(DECODERS, id) ? `\0${id}` : undefined),
    load(id) {
      const decoder = DECODERS[id.slice(1)];
      if (!decoder) return undefined;
      let code = readFileSync(require.resolve(decoder.file), 'utf8');
      for (const { text, closure } of decoder.replacements) {
        if (code.split(text).length !== 2) {
          this.error(`${decoder.file} has changed: look for how it makes functions now, instead of ${text}`);
        }
        code = code.replace(text, () => `(${closure})`);
      }
      // They also look for Node.js. It is not there, and the bundler need not look for it either.
      return `const [module, exports, require] = [];\n${code}\nexport default ${decoder.name};\n`;
    },
  };
}
