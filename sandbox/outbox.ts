/** What a company sends by SMS or e-mail; here it can only be read on the console. */
export class Outbox {
  readonly messages: { to: string; text: string }[] = [];

  send(to: string, text: string): void {
    this.messages.push({ to, text });
    console.log(`  To ${to}: ${text}`);
  }
}
