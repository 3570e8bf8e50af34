import { z } from 'zod';

// By default each object schema compiles a parser of its own at its first use. Most are used a few times only, so that
// costs more than it saves, and nearly all of it while the program starts.
z.config({ jitless: true });
