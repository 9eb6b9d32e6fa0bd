import { parseArgs } from 'node:util';
import { DEMO_PASSWORD, demoUsers } from './seed/people.ts';
import { startSandbox } from './server.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8100' },
    host: { type: 'string' },
    'shown-at': { type: 'string' },
    community: { type: 'boolean' },
    welcome: { type: 'boolean' },
  },
});

const { url, company } = await startSandbox({ ...values, port: Number(values.port) }).catch(
  (error: unknown) => {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    console.error(
      `Port ${values.port} is taken. Choose another: npm start -- --port=${Number(values.port) + 1}`,
    );
    process.exit(1);
  },
);
const { email, cpf, externalCode, birthday } = company.people[0];
console.log(`
  ${values['shown-at'] ?? url}

  Sign in as    ${demoUsers.ordinary} (employee)
                ${demoUsers.manager} (manager)
                ${demoUsers.administrator} (administrator)
  Password      ${DEMO_PASSWORD}

  Forgot it?    ${email}, CPF ${cpf} or number ${externalCode}; born ${birthday}
                The codes that a company sends by SMS or e-mail appear here.
`);
