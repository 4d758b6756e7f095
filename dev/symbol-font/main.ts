import { writeFileSync } from "node:fs";
import { symbolFont } from "./font";

writeFileSync("src/ui/symbols.ttf", symbolFont());
