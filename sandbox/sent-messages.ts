/** Prints the company's SMS messages and e-mails on the console instead of sending them. */
export class SentMessages {
  readonly messages: { to: string; text: string }[] = [];

  printSmsOrEmail(to: string, text: string): void {
    this.messages.push({ to, text });
    console.log(`  To ${to}: ${text}`);
  }
}
