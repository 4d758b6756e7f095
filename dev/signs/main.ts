import { writeFileSync } from "node:fs";
import { signsFont } from "./font";

writeFileSync("src/ui/signs.ttf", signsFont());
